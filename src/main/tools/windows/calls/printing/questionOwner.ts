import { letNextToFront } from '../front';

/** The window above which the next question comes. Without one the question has to be let to the front. */
export function questionOwner(): bigint {
  const owner = BigInt(process.env.OSTREL_OWNER || 0);
  if (!owner) letNextToFront();
  return owner;
}
