/** A number with one decimal, written in French. */
export const oneDecimal = (value: number) => value.toFixed(1).replace('.', ',');

const UNITS = ['o', 'Ko', 'Mo', 'Go', 'To'];

/** A size in its largest unit, each 1024 times the one before. Small numbers of the larger units have a decimal. */
export function scaleSize(bytes: number) {
  let size = bytes;
  let unit = 0;
  while (size >= 1024 && unit < UNITS.length - 1) {
    size /= 1024;
    unit++;
  }
  return { size, unit, decimals: unit > 1 && size < 10 ? 1 : 0 };
}

/** "45 Ko", "2,3 Mo"; "?" for what is no size. */
export function formatSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes < 0) return '?';
  const { size, unit, decimals } = scaleSize(bytes);
  return `${decimals ? oneDecimal(size) : Math.round(size)} ${UNITS[unit]}`;
}

/** "85 ms", "1,2 s", "2 min 05 s", "3 h 12 min"; "?" for what is no duration. */
export function formatDuration(ms: number): string {
  if (!Number.isFinite(ms) || ms < 0) return '?';
  if (ms < 10_000) return formatSeconds(ms);
  if (ms < 60_000) return `${Math.round(ms / 1000)} s`;
  const seconds = Math.round(ms / 1000);
  const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0');
  return seconds < 3600
    ? `${Math.floor(seconds / 60)} min ${twoDigits(seconds % 60)} s`
    : `${Math.floor(seconds / 3600)} h ${twoDigits((seconds % 3600) / 60)} min`;
}

/** "85 ms", "65,0 s": never minutes, so that the lines of one action compare at a glance. */
export const formatSeconds = (ms: number) => (ms < 1000 ? `${Math.round(ms)} ms` : `${oneDecimal(ms / 1000)} s`);
