import type { Trace, TraceReport } from './trace';

interface Looked {
  name: string;
  /** Null where the file could not be looked through. */
  report: TraceReport | null;
}

/** What many files tell, each place once. Null where one of them could not be looked through, and no other tells anything. */
export function joinReports(files: readonly Looked[]): TraceReport | null {
  const joined = new Map<string, Trace & { files: string[] }>();
  for (const { name, report } of files)
    for (const { pages: _, ...trace } of report?.traces ?? []) {
      const key = `${trace.kind}\n${trace.word}\n${trace.text}`;
      const known = joined.get(key);
      if (known) known.files.push(name);
      else joined.set(key, { ...trace, pages: [], files: [name] });
    }
  if (!joined.size && files.some(({ report }) => !report)) return null;
  return {
    traces: [...joined.values()],
    isClean: files.every(({ report }) => report?.isClean),
    // Each counts its own.
    unreadPages: files.flatMap(({ report }) => report?.unreadPages ?? []),
    hasAttachments: files.some(({ report }) => report?.hasAttachments),
  };
}
