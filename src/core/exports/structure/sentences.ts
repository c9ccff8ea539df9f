/** Whether a text goes on with a sentence: only signs and numbers may stand before its first small letter. */
export const beginsSmall = (text: string) => /^\P{L}*\p{Ll}/u.test(text);

export const endsSentence = (text: string) => /[.:;!?…][)»”"]*$/.test(text);
