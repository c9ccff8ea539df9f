export const withoutAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '');

/** For comparing what people type: "É" is "e". */
export const plain = (text: string) => withoutAccents(text).toLowerCase();

export const plainWords = (text: string) => plain(text).split(/\s+/).filter(Boolean);
