export interface TimestampServer {
  url: string;
  username?: string | undefined;
  password?: string | undefined;
}

export interface Timestamp {
  /** The whole token, a ContentInfo. */
  token: Uint8Array;
  /** In milliseconds since 1970. */
  time: number;
}

/** Has a server certify when a signature was there (RFC 3161). Fails with a sentence for the user. */
export async function askTimestamp(_signature: Uint8Array, _server: TimestampServer): Promise<Timestamp> {
  throw new Error('not built yet');
}
