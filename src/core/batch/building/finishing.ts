/*
 * Sets up the last build of a file and puts its result into words for the user. Each part first
 * writes into the shared work, either the extras or the build options, and some then read the
 * build's result for notes. The list order counts: the accessibility part keeps the title and
 * language that the profile before it may have set, and falls back on the file name and the OCR
 * language only where they are empty.
 */
import type { BuildResult } from '../../build/build';
import { withProfile } from '../../creationProfiles/withProfile';
import { stemOf } from '../../document/outputs';
import { t } from '../../i18n';
import { allowsPdfUa, STANDARD_INFO } from '../../metadata/standard';
import { ocrDocumentLanguage } from '../../ocr/languages/ocrLanguages';
import { isProtected } from '../../protection/security';
import { colorProfileBytes } from '../../standards/colors/colorProfileChoice';
import { readIcc } from '../../standards/colors/readIcc';
import { lossesOf, pointsToVerify } from '../../standards/reports/pdfaReport';
import type { FileOptions } from '../options';
import type { FilePart } from './fileToBuild';

/** Scans in layers keep to none of the standards. */
const standardsOf = ({ output, pdfa, standard, pdfua }: FileOptions) =>
  output === 'mrc' ? {} : { pdfa, standard: pdfa ? null : standard, pdfua };

/** What a copy for a standard has to be checked for. */
const withPoints = (label: string, points: readonly string[]) =>
  points.length > 0 && t('{label}, à vérifier : {points}', { label, points: points.join(' ').replace(/\.$/, '') });

/**
 * PDF/UA is claimed only if the PDF/A level, where there is one, allows it, and the build has left
 * no page untagged. An untaggedPages of 0 or undefined passes.
 */
const isDeclared = ({ isUndeclared, untaggedPages }: BuildResult, { pdfa }: FileOptions) =>
  (!pdfa || allowsPdfUa(pdfa)) && !isUndeclared && !untaggedPages;

/** What a file gets with its last build. */
export const FINISHING: readonly FilePart[] = [
  {
    prepare(work, { name, options: { properties } }) {
      if (properties) work.extras = withProfile(work.extras, properties, name);
    },
  },

  {
    prepare(work, { options: { embedFonts } }) {
      if (embedFonts) work.extras = { ...work.extras, embedFonts };
    },
  },

  {
    prepare(work, { name, options, own }) {
      // Output in layers ends here too, since standardsOf gives it an empty object.
      if (!standardsOf(options).pdfua) return;
      const { extras, structure } = work;
      const { info } = extras;
      work.extras = {
        ...extras,
        // The tags of another program are better than ours.
        ...(structure !== 'other' && { tagging: true }),
        ...(own.tagLayout !== false && { tagLayout: true }),
        pdfua: true,
        embedFonts: true,
        info: {
          ...info,
          title: info.title || stemOf(name),
          displayTitle: true,
          language: info.language || ocrDocumentLanguage(options.ocr ?? ''),
        },
      };
      work.build.namesFaults = true;
    },
    tell: (built, { options }) => standardsOf(options).pdfua && isDeclared(built, options) && 'PDF/UA-1',
    // The counterpart of tell: where PDF/UA is asked for, exactly one of the two speaks.
    tellMissing(built, { options }) {
      const { pdfa, pdfua } = standardsOf(options);
      if (!pdfua || isDeclared(built, options)) return undefined;
      // The level is a reason of its own, so it is told before any list of faults.
      if (pdfa && !allowsPdfUa(pdfa)) return t('balisé, PDF/UA non déclaré (PDF/A-{level})', { level: pdfa });
      const { accessibilityFaults = [] } = built;
      const list = accessibilityFaults.map(label => t(label)).join(', ');
      return list ? t('balisé, PDF/UA non déclaré : {list}', { list }) : t('balisé, PDF/UA non déclaré');
    },
  },

  {
    prepare({ build }, { options }) {
      const { pdfa: level } = standardsOf(options);
      if (level) build.pdfa = { level };
    },
    // Announces the level only when nothing is left to verify. Otherwise tellMissing names it with
    // its points: 'a.' and 'b.' at level 2b become 'PDF/A-2b, à vérifier : a. b'. Losses are told
    // in both cases.
    tell: ({ pdfa }) => pdfa && !pointsToVerify(pdfa).length && `PDF/A-${pdfa.level}`,
    tellMissing: ({ pdfa }) =>
      pdfa &&
      [
        withPoints(`PDF/A-${pdfa.level}`, pointsToVerify(pdfa)),
        ...lossesOf(pdfa).map(loss => loss.replace(/\.$/, '')),
      ].flatMap(note => note || []),
  },

  {
    prepare({ build }, { options }) {
      // Null as soon as a PDF/A level is chosen, so a build is asked for one of the two at most.
      const { standard } = standardsOf(options);
      if (standard) build.standard = { standard };
    },
    tell: ({ standard }) => standard && !standard.issues.length && STANDARD_INFO[standard.standard].label,
    tellMissing: ({ standard }) => standard && withPoints(STANDARD_INFO[standard.standard].label, standard.issues),
  },

  {
    prepare({ build, notes }, { options }) {
      const { pdfa, standard } = standardsOf(options);
      // A chosen profile counts only for output without PDF/A or another standard, which includes
      // scans in layers.
      if (!options.colorProfile || pdfa || standard) return;
      build.colorProfile = colorProfileBytes(options.colorProfile);
      notes.push(t('profil de couleur {name}', { name: readIcc(build.colorProfile).description }));
    },
  },

  {
    prepare(work, { options }) {
      // Null or undefined keeps the protection of the file. Settings without passwords are still
      // an object, so they replace it.
      const security = options.security ?? work.security;
      work.extras = { ...work.extras, security };
      const { pdfa, standard } = standardsOf(options);
      if (!isProtected(security)) return;
      // One note at most, the standards first. The last case compares with the file as it came:
      // user password 'u' before and '' now gives the note, while a file that opened freely before
      // gives none.
      if (pdfa) work.missing.push(t('protection non appliquée (PDF/A)'));
      else if (standard) work.missing.push(t('protection non appliquée (norme d’échange)'));
      else if (work.security?.userPassword && !security.userPassword)
        work.missing.push(t('s’ouvre sans mot de passe, contrairement au fichier d’origine'));
    },
  },

  {
    prepare({ build }, { options: { web } }) {
      if (web) build.isForWeb = true;
    },
    tellMissing: ({ notForWeb }) => notForWeb,
  },
];
