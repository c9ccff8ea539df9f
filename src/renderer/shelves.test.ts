import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DEFAULT_HEADER_FOOTER } from '../core/decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../core/decorations/watermark';
import { defaultTocOptions } from '../core/pages/toc/tocOptions';
import { DEFAULTS } from '../core/printing/settings/layoutSettings';
import { presetOf } from '../core/printing/settings/presets';
import type { ProtectionPlan } from '../core/protection/plans/plan';
import { DEFAULT_SIGNATURE_LOOK } from '../core/signing/request';

interface Tab {
  names(): string[];
  add(name: string): unknown;
}

const namesOf = (entries: readonly { name: string }[]) => entries.map(({ name }) => name);
const plan = { id: 'A', name: 'A', description: '', source: 'file', reason: '', location: '', contact: '' };
const sides = [85, 55] as const;
const preset = presetOf(DEFAULTS);
const options = defaultTocOptions();
const picture = { base64: 'iVBORw0KGgo=', width: 9, height: 9 };

/** Each with an entry « A », as versions before have it, and with damaged ones. */
const KINDS: [kind: string, key: string, stored: object, open: () => Promise<Tab>][] = [
  [
    'headers',
    'quorvin-pdf.headerFooterTemplates',
    [{ name: 'A', value: DEFAULT_HEADER_FOOTER }, null, { name: 'B' }],
    async () => {
      const { headerFooterTemplates } = await import('./state/decorations/headerFooterTemplates');
      return {
        names: () => namesOf(headerFooterTemplates.load()),
        add: name => headerFooterTemplates.keep({ name, value: DEFAULT_HEADER_FOOTER }),
      };
    },
  ],
  [
    'watermarks',
    'quorvin-pdf.watermarkTemplates',
    [{ name: 'B', value: { kind: 'image' } }, { name: 'A', value: DEFAULT_WATERMARK }, 7],
    async () => {
      const { watermarkTemplates } = await import('./state/decorations/watermarks');
      return {
        names: () => namesOf(watermarkTemplates.load()),
        add: name => watermarkTemplates.keep({ name, value: DEFAULT_WATERMARK }),
      };
    },
  ],
  [
    'tables of contents',
    'quorvin-pdf.tocFormats',
    [{ name: 'A', options }, { name: 'B' }, null, { name: 5, options }],
    async () => {
      const { tocFormats } = await import('./components/pages/toc/tocFormats');
      return { names: () => namesOf(tocFormats.load()), add: name => tocFormats.keep({ name, options }) };
    },
  ],
  [
    'reason codes',
    'quorvin-pdf.redaction-codes',
    [{ name: 'A', codes: [{ code: 'a', label: '' }] }, { name: 'B' }, { codes: [] }],
    async () => {
      const { changeCodeSets, loadCodeSets } = await import('./components/redaction/dialogs/storedCodes');
      return {
        names: () => namesOf(loadCodeSets().slice(1)),
        add: name => changeCodeSets(sets => [...sets, { name, codes: [] }]),
      };
    },
  ],
  [
    'print settings',
    'quorvin-pdf.impression.reglages',
    { A: preset, B: 7, ' ': preset },
    async () => {
      const { printPresets } = await import('./components/printing/settings/printSettings');
      return { names: () => [...printPresets.load().keys()], add: name => printPresets.keep([name, preset]) };
    },
  ],
  [
    'sheets',
    'quorvin-pdf.impression.formats',
    { A: sides, B: [85], C: null },
    async () => {
      const { sheetFormats } = await import('./components/printing/settings/printSettings');
      return { names: () => [...sheetFormats.load().keys()], add: name => sheetFormats.keep([name, sides]) };
    },
  ],
  [
    'scanners',
    'ostrel.scanners',
    [{ driver: 'usb', label: 'B' }, { driver: 'wia', source: 'A', label: 'A' }, null],
    async () => {
      const { changeScanners, loadScanners } = await import('./state/ocr/scanning');
      return {
        names: () => loadScanners().map(({ label }) => label),
        add: label => changeScanners(kept => [...kept, { driver: 'wia', source: label, label }]),
      };
    },
  ],
  [
    'indexes',
    'ostrel.index.liste',
    [{ location: 'A', selected: false }, { selected: true }, 'B'],
    async () => {
      const { changeIndexList, loadIndexList } = await import('./state/search/indexList');
      return {
        names: () =>
          loadIndexList()
            .slice(1)
            .map(({ location }) => location),
        add: location => changeIndexList(list => [...list, { location, selected: true }]),
      };
    },
  ],
  [
    'protection plans',
    'ostrel.protection.plans',
    [{ id: 'B', name: 'B' }, { id: 'A', name: 'A', permissions: {}, algorithm: 'AES-128' }, null],
    async () => {
      const { changeProtectionPlans, loadProtectionPlans } = await import('./state/protection/protectionPlans');
      const { BUILTIN_PROTECTION_PLANS } = await import('../core/protection/plans/plan');
      const { builtin: _, ...settings } = BUILTIN_PROTECTION_PLANS[0] as ProtectionPlan;
      return {
        names: () => namesOf(loadProtectionPlans()),
        add: name => changeProtectionPlans(plans => [...plans, { ...settings, id: name, name }]),
      };
    },
  ],
  [
    'signature plans',
    'ostrel.signature.plans',
    [plan, { name: 'B' }, { id: 'B' }],
    async () => {
      const { keepPlan, loadPlans } = await import('./state/signing/signaturePlans');
      const { readPlan } = await import('../core/signing/plans');
      return { names: () => namesOf(loadPlans()), add: name => keepPlan(readPlan({ id: name, name }) as never) };
    },
  ],
  [
    'signature looks',
    'ostrel.signature.apparences',
    [null, { id: 'A', name: 'A', look: DEFAULT_SIGNATURE_LOOK }, { id: 'B' }],
    async () => {
      const { changeLooks, loadLooks } = await import('./state/signing/signatureLooks');
      return {
        names: () => namesOf(loadLooks()),
        add: name => changeLooks(looks => [...looks, { id: name, name, look: DEFAULT_SIGNATURE_LOOK }]),
      };
    },
  ],
  [
    'handwritten signatures',
    'quorvin-pdf.signatures',
    [{ id: 'A', label: 'A', ...picture }, { id: 'B', label: 'B', ...picture, base64: 'B' }, []],
    async () => {
      const { changeHandwritten, loadHandwritten } = await import('./state/signing/handwrittenSignatures');
      return {
        names: () => loadHandwritten().map(({ label }) => label),
        add: label => changeHandwritten(kept => [...kept, { id: label, label, ...picture }]),
      };
    },
  ],
  [
    'favourites',
    'ostrel.favoris',
    [{ id: 'favoris', name: 'Favoris', items: [] }, { id: 'A', name: 'A', items: [] }, { name: 'B' }, null],
    async () => {
      const { changeFavorites, loadFavorites } = await import('./state/files/favorites');
      return {
        names: () => namesOf(loadFavorites().slice(1)),
        add: name => changeFavorites(list => [...list, { id: name, name, items: [] }]),
      };
    },
  ],
];

/** Its modules know nothing of those of the others. */
function openTab(open: () => Promise<Tab>) {
  vi.resetModules();
  return open();
}

afterEach(() => localStorage.clear());

test.each(KINDS)(
  '%s of earlier versions stay as they are, beside those that two tabs add at the same time',
  async (_, key, stored, open) => {
    const good = (text: string | null) =>
      Object.entries(JSON.parse(text ?? '')).find(([name, entry]) =>
        JSON.stringify([name, entry]).includes('"A"'),
      )?.[1];
    localStorage.setItem(key, JSON.stringify(stored));
    const before = good(localStorage.getItem(key));
    const [here, there] = [await openTab(open), await openTab(open)];
    expect([here.names(), there.names()]).toEqual([['A'], ['A']]);
    here.add('Ici');
    there.add('Là');
    expect([here.names(), there.names()]).toEqual(Array(2).fill(['A', 'Ici', 'Là']));
    expect(good(localStorage.getItem(key))).toMatchObject(before as object);
  },
);

test.each(KINDS)('%s that a full storage refuses are not there, and the user is told', async (_, key, stored, open) => {
  localStorage.setItem(key, JSON.stringify(stored));
  const { add, names } = await openTab(open);
  const full = () => {
    throw new DOMException('full', 'QuotaExceededError');
  };
  vi.stubGlobal('localStorage', { getItem: localStorage.getItem.bind(localStorage), setItem: full, clear() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(() => add('Ici')).toThrow('n’a pas pu être gardé');
  expect(names()).toEqual(['A']);
});
