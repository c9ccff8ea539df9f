import type { CustomStamp } from '../../../core/comments/customStamp';
import { useStamps } from './stampLibrary';
import { visibleStandardStamps } from './stampOrganization';

/** All stamps, for a list; first the one that was chosen, if it has left the lists since. */
export function useOfferedStamps(chosen: CustomStamp | undefined): CustomStamp[] {
  const standard = visibleStandardStamps();
  const own = useStamps().filter(({ id }) => !standard.some(stamp => stamp.id === id));
  const listed = [...standard, ...own];
  return chosen && !listed.some(({ id }) => id === chosen.id) ? [chosen, ...listed] : listed;
}
