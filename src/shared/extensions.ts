interface Filter {
  /** Without their dot; `*` stands for all. */
  extensions: readonly string[];
}

const endsWith = (name: string, extension: string) => name.toLowerCase().endsWith(`.${extension.toLowerCase()}`);

/** Whether the filter lets the file through. */
export const passes = (name: string, filter: Filter | undefined) =>
  !filter?.extensions.length || filter.extensions.some(extension => extension === '*' || endsWith(name, extension));

/** The name without its extension, when that is one of the filters'. */
export function stemOf(name: string, filters: readonly Filter[]): string {
  const known = filters.flatMap(filter => filter.extensions).filter(extension => endsWith(name, extension));
  // "archive.tar.gz" ends with "gz" too: the longest counts.
  const longest = Math.max(0, ...known.map(extension => extension.length + 1));
  return name.slice(0, name.length - longest) || name;
}

/** The name with the chosen filter's extension, unless it has one of those offered. */
export function withExtension(name: string, filters: readonly Filter[], chosen: Filter | undefined): string {
  const extension = chosen?.extensions[0];
  return !extension || extension === '*' || stemOf(name, filters) !== name ? name : `${name}.${extension}`;
}
