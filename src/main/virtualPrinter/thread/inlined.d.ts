/** A file as an address that holds it whole. */
declare module '*?url&inline' {
  const address: string;
  export default address;
}
