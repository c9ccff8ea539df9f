/** For what is told as the end of a sentence, where it stands by itself. */
export const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);
