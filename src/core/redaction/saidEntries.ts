/** Dictionaries of these types say nothing to people: only programs read them. */
export const TECHNICAL_TYPES = ['Font', 'FontDescriptor', 'OutputIntent'];

/** The entries whose text may be a stream. */
export const LONG_TEXTS = ['JS', 'V', 'DV', 'RV', 'RC'];
