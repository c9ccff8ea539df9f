/** Where certificates of other people are looked up. */
export interface LdapSettings {
  /** A host name, with a port if need be; "ldaps://" before it asks for an encrypted connection. */
  server: string;
  /** Where to begin in the directory; may be empty. */
  base: string;
}

export interface DirectoryPerson {
  name: string;
  mail: string;
  /** At least one, in DER. */
  certificates: Uint8Array[];
}
