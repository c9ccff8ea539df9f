export const splitTerms = (text: string) => text.split(/[;\n]/).flatMap(term => term.trim() || []);
