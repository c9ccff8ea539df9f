/** Settings that the user has saved under a name. Older versions wrote some of them, so who takes them up checks them. */
export interface NamedTemplate<Value = unknown> {
  name: string;
  value: Value;
}
