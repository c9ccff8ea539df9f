/** The time of a line of the journal, or of the error log of former versions. */
const BEGINS_EVENT = /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d(\.\d{3} | · )/;

export const countEntries = (text: string) => text.split('\n').filter(line => BEGINS_EVENT.test(line)).length;

/** The lines of an event stay under its first. */
export function latestFirst(text: string) {
  const events: string[][] = [];
  for (const line of text.trimEnd().split('\n')) {
    if (BEGINS_EVENT.test(line) || events.length === 0) events.push([]);
    events.at(-1)?.push(line);
  }
  return events.reverse().flat().join('\n');
}
