/**
 * Where the maker is found. The names end in ".example", which nobody can own, until the real ones are entered here:
 * a login must never reach a stranger's server.
 */
export const MAKER_SITE = "https://trelvix.example";

/** Of the backend, unless the user sets another. */
export const DEFAULT_API_BASE = "https://api.trelvix.example/tirva";
