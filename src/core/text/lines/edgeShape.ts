/** What the lines have in common that tell the pages of a document: "page # sur #". */
export const edgeShape = (text: string) => text.replace(/\d+/g, '#').replace(/\s+/g, ' ').trim().toLowerCase();
