declare module 'pdfjs-dist/wasm/*.wasm?url&inline' {
  /** With its data in it. */
  const address: string;
  export default address;
}

interface PromiseConstructor {
  withResolvers?: unknown;
}
