/** Made at first use: it would add some milliseconds to every start. */
let collator: Intl.Collator | undefined;

/** As the Explorer sorts in French, whatever the language of the interface: "page 2" comes before "Page 10". */
export function byText(a: string, b: string): number {
  collator ??= new Intl.Collator('fr', { sensitivity: 'base', numeric: true });
  return collator.compare(a, b);
}
