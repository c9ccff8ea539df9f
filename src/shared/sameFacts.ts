interface Facts {
  size: number;
  modified: number;
}

/** Whether a file is still what it was, as far as its size and date tell. Of one that is not there, nothing does. */
export const sameFacts = (one: Facts | null | undefined, other: Facts | null | undefined) =>
  !!one && !!other && one.size === other.size && one.modified === other.modified;
