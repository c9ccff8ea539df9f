/** What a font that doesn't tell a letter says instead: nothing, a control, private use, or the replacement character. */
export const isUntold = (text: string) => !text || (/[\p{Cc}\ue000-\uf8ff\ufffd]/u.test(text) && text.trim() !== '');
