import type { CustomStamp } from '../../../core/comments/customStamp';
import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { byText } from '../../../shared/byText';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import { storedValue } from '../storage/shelf';

/** How the panel of the stamps is arranged. In which group a stamp is, the stamp itself says. */
export interface StampOrganization {
  /** The groups that were made by their name: they may be empty. */
  groups: readonly StampGroup[];
  /** The names of those that are folded. */
  collapsed: readonly string[];
  /** The ids of ours that the user doesn't want to see. */
  hiddenStandard: readonly string[];
}

interface StampGroup {
  name: string;
  /** The stamp of the user's own that stands for it. */
  iconId?: string;
}

function readGroup(stored: unknown): StampGroup | undefined {
  if (!isRecord(stored) || typeof stored.name !== 'string' || !stored.name.trim()) return undefined;
  return { name: stored.name, ...(typeof stored.iconId === 'string' && { iconId: stored.iconId }) };
}

const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const textsIn = (value: unknown) => listIn(value).filter(entry => typeof entry === 'string');

function readOrganization(stored: unknown): StampOrganization {
  const { groups, collapsed, hiddenStandard } = isRecord(stored) ? stored : {};
  return {
    groups: listIn(groups).flatMap(group => readGroup(group) ?? []),
    collapsed: textsIn(collapsed),
    hiddenStandard: textsIn(hiddenStandard),
  };
}

export const {
  load: loadStampOrganization,
  useValue: useStampOrganization,
  change: changeStampOrganization,
} = storedValue('ostrel.tampons.classement', readOrganization);

/** In lists, our stamps say what they write on the page: a stamp's text is never translated once it is there. */
export const standardStamps: readonly CustomStamp[] = STAMP_PRESETS.map(stamp => ({ ...stamp, label: t(stamp.label) }));

/** Our stamps, without those that the user has hidden. */
export const visibleStandardStamps = ({ hiddenStandard } = loadStampOrganization()) =>
  standardStamps.filter(({ id }) => !hiddenStandard.includes(id));

/** All groups, also those that only a stamp names. */
export const groupNames = ({ groups }: StampOrganization, stamps: readonly CustomStamp[]) =>
  [...new Set([...groups.map(({ name }) => name), ...stamps.flatMap(({ group }) => group || [])])].sort(byText);
