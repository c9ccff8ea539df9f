import { french } from '../../i18n';
import type { PrintLayoutSettings } from './layoutSettings';

interface LayoutModel {
  label: string;
  /** What it leaves out stays as it is. */
  settings: Partial<PrintLayoutSettings>;
}

const FOLDED = { layout: 'booklet', poses: 8 } as const;
const GLUED = { ...FOLDED, foldBinding: 'perfect', foldSheets: 1 } as const;

/** What print shops ask for, chosen at once. */
export const LAYOUT_MODELS: readonly LayoutModel[] = [
  {
    label: french('Livret 8 poses, piqûre à cheval, répétition basculée, intercaler'),
    settings: {
      ...FOLDED,
      foldBinding: 'saddle',
      bookletPrint: 'duplexTumble',
      faceOrder: 'interleaved',
      flipBack: false,
    },
  },
  {
    label: french('Livret 8 poses, reliure collée, retiration, rectos d’abord'),
    settings: { ...GLUED, bookletPrint: 'turn', faceOrder: 'frontsFirst', flipBack: false },
  },
  {
    label: french('Livret 8 poses, reliure collée, retiration basculée, retourner le verso'),
    settings: { ...GLUED, bookletPrint: 'tumble', faceOrder: 'interleaved', flipBack: true },
  },
  {
    label: french('Piles coupées, recto verso, rectos puis versos inversés, retourner le verso'),
    settings: { layout: 'cutStack', duplex: true, faceOrder: 'frontsFirstReversed', flipBack: true },
  },
  {
    label: french('Séquentiel, recto verso, rectos d’abord'),
    settings: { layout: 'nup', duplex: true, faceOrder: 'frontsFirst', flipBack: false },
  },
  {
    label: french('Répétition'),
    settings: { layout: 'repeat', repeatMode: 'simple', faceOrder: 'interleaved', flipBack: false },
  },
];
