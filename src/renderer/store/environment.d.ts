interface ImportMeta {
  /** Absent outside the bundler. */
  readonly env?: { readonly DEV: boolean };
}
