/** Names the files being rewritten in place, each with its copy, so that the next start can offer the copy. */
export interface InterruptedRewrites {
  add(target: string, backup: string): void;
  remove(backup: string): void;
}
