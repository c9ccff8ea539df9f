/**
 * Signs that turn the letters after them around: "facture\u202efdp.exe" looks like "factureexe.pdf". Arabic and Hebrew are
 * shown right without them.
 */
const TURNING = /[\u202a-\u202e\u2066-\u2069]/g;
export const withoutTurns = (text: string) => text.replace(TURNING, '');

/** A stranger's name of a file, for a list or a sentence: on Linux it may hold line breaks. */
export const inOneLine = (name: string) => withoutTurns(name).replace(/[\p{Cc}\u2028\u2029]+/gu, ' ');

/** All that nobody sees, but for what joins letters and emojis or chooses their form. */
const UNSEEN = /(?![\s\u200c\u200d]|\p{Variation_Selector})[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** A file's name as it says what it is. */
export const plainName = (name: string) => name.replace(UNSEEN, '').replace(/\s+/g, ' ');
