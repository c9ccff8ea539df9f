import { compact } from '../../shared/compact';
import { between, isRecord, lineOrNone, oneOf, textOrNone } from '../../shared/json';
import { newId } from '../../shared/newId';
import { isHexColor } from '../geometry/color';
import { french } from '../i18n';
import { base64Bytes } from '../pdf/decodeBase64';
import { LONGEST_DESCRIPTION } from '../protection/plans/plan';
import type { EnvelopeLook } from './envelope';

/** How the cover of an envelope looks, what is to be filled in on it, and which plans are proposed with it. */
export interface EnvelopeTemplate {
  id: string;
  name: string;
  description: string;
  /** The template came with the program, and is never stored. */
  builtin?: boolean;
  /** "#0d182c". */
  color: string;
  /** The labels of what is to be filled in. */
  fields: readonly string[];
  /** In base 64. */
  background?: { kind: 'pdf' | 'png' | 'jpg'; data: string };
  textTop?: number;
  protectionPlanId?: string;
  signaturePlanId?: string;
}

export const USUAL_COLOR = '#0d182c';
export const USUAL_TEXT_TOP = 0.3;
const isTextTop = between(0.1, 0.8);
const isKind = oneOf(['pdf', 'png', 'jpg']);

/** The texts of these templates are translated where they are offered. */
export const BUILTIN_ENVELOPES: readonly EnvelopeTemplate[] = [
  {
    id: 'standard',
    name: french('Standard'),
    description: french('Bandeau bleu nuit, objet, message et liste des pièces.'),
    builtin: true,
    color: USUAL_COLOR,
    fields: [],
  },
  {
    id: 'courrier',
    name: french('Courrier administratif'),
    description: french('Destinataire, service et référence du dossier écrits sur l’enveloppe.'),
    builtin: true,
    color: '#1f4e79',
    fields: [french('Destinataire'), french('Service'), french('Référence du dossier')],
  },
  {
    id: 'confidentiel',
    name: french('Confidentiel'),
    description: french('Bandeau rouge, destinataire et référence ; plan Confidentialité proposé.'),
    builtin: true,
    color: '#8b1a1a',
    fields: [french('Destinataire'), french('Référence')],
    protectionPlanId: 'confidentialite',
  },
];

/** More than a cover has room for. */
const MOST_FIELDS = 100;

/** From the storage or a settings file, which come from anywhere. Undefined for what is no template of a user. */
export function readEnvelopeTemplate(stored: unknown): EnvelopeTemplate | undefined {
  if (!isRecord(stored) || stored.builtin === true || !Array.isArray(stored.fields)) return undefined;
  const [id, name] = [textOrNone(stored.id), lineOrNone(stored.name)];
  // Entries go by their ids.
  if (!id || !name || BUILTIN_ENVELOPES.some(template => template.id === id)) return undefined;
  const background = readBackground(stored.background);
  return compact({
    id,
    name,
    description: lineOrNone(stored.description, LONGEST_DESCRIPTION) ?? '',
    color: isHexColor(stored.color) ? stored.color : USUAL_COLOR,
    fields: stored.fields.flatMap(label => lineOrNone(label) ?? []).slice(0, MOST_FIELDS),
    background,
    textTop: background && isTextTop(stored.textTop) ? (stored.textTop as number) : undefined,
    protectionPlanId: textOrNone(stored.protectionPlanId),
    signaturePlanId: textOrNone(stored.signaturePlanId),
  });
}

function readBackground(stored: unknown): EnvelopeTemplate['background'] {
  if (!isRecord(stored) || !isKind(stored.kind) || !textOrNone(stored.data)) return undefined;
  const { kind, data } = stored as NonNullable<EnvelopeTemplate['background']>;
  return { kind, data };
}

export const newEnvelopeId = () => newId('env');

/** Labels that were typed one a line. */
export const parseFieldList = (text: string): string[] => [
  ...new Set(text.split('\n').flatMap(line => line.trim() || [])),
];

type Look = Pick<EnvelopeTemplate, 'color' | 'background' | 'textTop'>;

export const templateLook = ({ color, background, textTop }: Look): EnvelopeLook =>
  compact({
    color,
    background: background && { kind: background.kind, bytes: base64Bytes(background.data) },
    textTop,
  });
