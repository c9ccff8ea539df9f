/**
 * A text that is the same for each spelling of a whole path. Windows takes small letters for capitals; elsewhere
 * "Avis.pdf" and "avis.pdf" are two files.
 */
export const pathKey = (location: string) => (location.startsWith('/') ? location : location.toLowerCase());
