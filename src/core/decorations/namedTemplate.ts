/** Settings that the user has saved under a name. */
export interface NamedTemplate<Value> {
  name: string;
  value: Value;
}
