/** What an error says: anything can be thrown. */
export const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
