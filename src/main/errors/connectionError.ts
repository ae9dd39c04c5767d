/** No whole answer came: the network is dead, or a call ran into its time limit. */
export class ConnectionError extends Error {
  constructor(
    reason: string,
    /** The server can't have seen the whole request, so sending it again costs nothing twice. */
    readonly mayRepeat: boolean,
  ) {
    super(reason);
  }
}
