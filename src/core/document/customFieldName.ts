/** The name under which a PDF can hold a property of this name. Spaces stay: whoever looks for it types them. */
export const customFieldName = (name: string): string =>
  name
    .normalize()
    .replace(/[()<>[\]{}/%#]/g, '')
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim();
