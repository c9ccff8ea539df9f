/** The box in which a paragraph is typed. */
export const typedField = () => document.querySelector<HTMLElement>('.typed-paragraph[contenteditable]');
