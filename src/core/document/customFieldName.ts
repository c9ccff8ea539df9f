/** The name under which a PDF can hold a property of this name. */
export const customFieldName = (name: string): string => name.replace(/[\s()<>[\]{}/%#]/g, '');
