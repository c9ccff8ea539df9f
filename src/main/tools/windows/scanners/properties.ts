import type { Automation } from '../calls/automation';

/** What WIA calls the properties of scanners, and of what they scan. */
export const DEVICE = {
  name: 'Name',
  bedRegistration: 3079,
  feederRegistration: 3078,
  capabilities: 3086,
  source: 3088,
  pages: 3096,
  pageSize: 3097,
};
export const SCAN = {
  intent: 6146,
  across: 6147,
  down: 6148,
  left: 6149,
  top: 6150,
  width: 6151,
  height: 6152,
  brightness: 6154,
  contrast: 6155,
};

/** Not every driver has each. */
export function propertyOf(owner: Automation, id: number | string): Automation | undefined {
  try {
    return owner.get('Properties').get('Item', `${id}`);
  } catch {
    return undefined;
  }
}

export const numberOf = (owner: Automation, id: number): number =>
  Number(propertyOf(owner, id)?.get<number | undefined>('Value') ?? 0);

/**
 * Sets the nearest value that the scanner takes; `Infinity` is its highest. Returns whether it did: some refuse what they
 * offer, and go on with what they had.
 */
export function setNumber(owner: Automation, id: number, wanted: number): boolean {
  const property = propertyOf(owner, id);
  if (!property || property.get<boolean>('IsReadOnly')) return false;
  const value = nearest(property, wanted);
  if (!Number.isFinite(value)) return false;
  try {
    property.put('Value', value);
    return true;
  } catch {
    return false;
  }
}

/** From -100 to 100 per cent of what the scanner can do beyond its usual value. */
export function setShare(owner: Automation, id: number, percent: number) {
  const property = percent && propertyOf(owner, id);
  if (!property || property.get<number>('SubType') !== RANGE) return;
  const usual = property.get<number>('SubTypeDefault');
  const most = property.get<number>(percent > 0 ? 'SubTypeMax' : 'SubTypeMin');
  setNumber(owner, id, usual + (Math.abs(percent) / 100) * (most - usual));
}

const [RANGE, LIST] = [1, 2];

function nearest(property: Automation, wanted: number) {
  const kind = property.get<number>('SubType');
  if (kind === RANGE) {
    const [least, most, step] = ['SubTypeMin', 'SubTypeMax', 'SubTypeStep'].map(name => property.get<number>(name)) as [
      number,
      number,
      number,
    ];
    const steps = Math.round((wanted - least) / (step || 1));
    return least + (step || 1) * Math.min(Math.max(0, steps), Math.floor((most - least) / (step || 1)));
  }
  if (kind !== LIST) return wanted;
  const values = property.get('SubTypeValues');
  const offered = Array.from({ length: values.get<number>('Count') }, (_, at) => values.get<number>('Item', at + 1));
  const distance = (value: number) => Math.abs(value - Math.min(wanted, Number.MAX_SAFE_INTEGER));
  return offered.reduce((best, value) => (distance(value) < distance(best) ? value : best), offered[0] ?? wanted);
}
