import { t } from '../../i18n';
import { type LiteralDict, setEntry } from '../../pdf/objects';
import { type PDFDocument, PDFString } from '../../pdf/pdflib';
import { hexText, textString } from '../../pdf/textString';
import { embedProfile } from '../colors/embedProfile';
import { cmykProfile } from '../colors/ownProfiles';
import { checkOutputProfile } from './checkOutputProfile';
import { embedsProfile, type PrintCopy } from './printCopy';

/** Of copies that embed our own profile. */
export const PDFX_CONDITION = 'CMJN simple (Ostrel PDF)';
/** Of the characterised printing conditions. */
const REGISTRY = 'http://www.color.org';

export interface PrintIntent {
  /** How many inks or lights make its colours. */
  components: number;
  fixed: string;
  issue?: string;
}

/** Tells for which way of printing the document is made, in place of whatever it told before. */
export async function writePrintIntent(doc: PDFDocument, copy: PrintCopy): Promise<PrintIntent> {
  if (!embedsProfile(copy.standard)) {
    setIntent(doc, {
      OutputConditionIdentifier: PDFString.of('FOGRA39'),
      OutputCondition: textString('Offset commercial, papier couché (FOGRA39)'),
      RegistryName: PDFString.of(REGISTRY),
      Info: PDFString.of('Coated FOGRA39 (ISO 12647-2:2004)'),
    });
    return {
      components: 4,
      fixed: t('Condition d’impression désignée (FOGRA39)'),
      issue: t('Profil de sortie désigné (FOGRA39) mais non incorporé : l’imprimeur doit disposer de ce profil.'),
    };
  }
  const { profile, standard } = copy;
  const { components, description } = profile
    ? checkOutputProfile(profile.bytes, standard)
    : { components: 4, description: PDFX_CONDITION };
  const name = profile?.name.trim() || description;
  setIntent(doc, {
    OutputConditionIdentifier: PDFString.of('Custom'),
    OutputCondition: profile ? hexText(name) : PDFString.of(name),
    RegistryName: PDFString.of(REGISTRY),
    Info: profile ? hexText(name) : PDFString.of(name),
    DestOutputProfile: await embedProfile(doc.context, profile?.bytes ?? cmykProfile(), components),
  });
  const fixed = profile ? t('Profil de sortie « {name} » incorporé', { name }) : t('Profil de sortie CMJN incorporé');
  return { components, fixed };
}

export const setIntent = ({ catalog }: PDFDocument, entries: LiteralDict) =>
  setEntry(catalog, 'OutputIntents', [{ Type: 'OutputIntent', S: 'GTS_PDFX', ...entries }]);
