/** ⌖, which few fonts have. */
export const TargetSign = () => (
  <svg viewBox="0 0 14 14" width="1em" height="1em" fill="none" stroke="currentColor" strokeWidth="1.2" aria-hidden>
    <circle cx="7" cy="7" r="4" />
    <path d="M7 0v5M7 9v5M0 7h5M9 7h5" />
  </svg>
);
