// Made from the rows of this folder, at the build. A dictionary leads from the French text to its translation.

declare module 'virtual:texts/all' {
  const makeDictionary: (language: 'en' | 'de' | 'es') => ReadonlyMap<string, string>;
  export default makeDictionary;
}

declare module 'virtual:texts/*' {
  const dictionary: ReadonlyMap<string, string>;
  export default dictionary;
}

/** Set when the code is built, or tested. */
interface ImportMetaEnv {
  readonly MODE: string;
}
interface ImportMeta {
  readonly env: ImportMetaEnv;
}
