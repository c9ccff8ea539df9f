// What a report tells its reader, in the order in which he needs it.
import { french } from '../../../core/i18n';
import {
  type CertificateReport,
  isConfirmed,
  type RevocationReport,
  type SignatureStatus,
} from '../../../core/signing/report';
import type { CertificationLevel } from '../../../core/signing/request';
import type { ChangeKind, LaterChanges } from '../../../core/signing/revisions/changesAfter';
import { mainLocale, t } from '../../i18n';
import type { SignatureCheck } from './checkSignature';
import { faultText } from './faultText';
import type { Judgement } from './judgeCertificate';
import type { SigningTime } from './signingTime';

/**
 * reportOn fills in all of it but the status, which statusOf then derives from the rest, so that
 * the status and the sentences rest on the same facts.
 */
export interface Verdict {
  status: SignatureStatus;
  /**
   * Picks the closing sentence in headOf, and how a doubtful name is put there.
   */
  kind: 'signature' | 'timestamp';
  /** The signer as he calls himself. */
  declaredName: string;
  /**
   * Null when the signature certifies nothing; no sentence on it is told then.
   */
  certification: CertificationLevel | null;
  check: SignatureCheck;
  time: SigningTime;
  /**
   * Undefined when there is no certificate to judge: messagesOf then says nothing of trust, expiry
   * or revocation.
   */
  judged: Judgement | undefined;
  /** What was done to the document since; undefined when nothing was. */
  later: LaterChanges | undefined;
  /** Complete revisions after it. */
  laterRevisions: number;
  /** Who signed after it. */
  laterSigners: readonly string[];
  /** Undefined when nothing is known. */
  revocation: Revocation | undefined;
  /** Authorities above the signer of which something else is known than that they are good. */
  unsure: readonly Revocation[];
  /** The authorities were to be asked. */
  isAsked: boolean;
  /** When the signature is proved to have been there, in milliseconds since 1970. */
  provedAt: number | null;
  /** The certificates are to be valid today. */
  isOutdated: boolean;
}

/**
 * An answer, and whose it is. plainRevocation takes these extra fields off again before the answer
 * goes into the report.
 */
export interface Revocation extends RevocationReport {
  /** Whose certificate it is. */
  name: string;
  /**
   * False for an authority above him. Its answer can still stand as the verdict's revocation, when
   * it is harmful.
   */
  isSigner: boolean;
  /** The signature was there before the authority took its word back. */
  isHarmless: boolean;
}

/**
 * The order of this list is the order of reading. Parts with nothing to say give an empty list and
 * vanish. isOutdated alone would not do for the first sentence: a harmful revocation makes the
 * same signature 'invalid', and the status then keeps the sentence out.
 */
export const messagesOf = (verdict: Verdict): string[] => [
  ...(verdict.status === 'unknown' && verdict.isOutdated && verdict.judged
    ? [outdatedText(verdict.judged.report)]
    : []),
  ...headOf(verdict),
  ...changesText(verdict),
  ...verdict.check.notes,
  ...verdict.time.notes,
  ...(verdict.judged
    ? [...certificateTexts(verdict.judged, verdict.provedAt), revocationText(verdict.judged, verdict)]
    : []),
  ...verdict.unsure.map(answer => t('Autorité « {name} » — {text}', { name: answer.name, text: answerText(answer) })),
  ...(verdict.certification
    ? [t('Signature de certification : {x}', { x: certificationText(verdict.certification) })]
    : []),
  ...dateText(verdict.time),
  ...(verdict.check.digestAlgorithm === 'SHA-1'
    ? [t('Empreinte SHA-1 : algorithme ancien, considéré comme faible.')]
    : []),
];

/** Within a sentence, which must not call somebody the signer for whom nobody vouches. */
export function nameWithDoubt(name: string, judged: Judgement | undefined, isInBrackets: boolean): string {
  // Without a judged certificate the doubt is always added, since the name is then merely
  // declared.
  if (judged && isConfirmed(judged.report)) return name;
  // A name that already stands in brackets takes a comma, so that brackets don't nest: "Horodatage
  // valide (« X », identité non garantie)".
  return isInBrackets
    ? t('« {name} », identité non garantie', { name })
    : t('« {name} » (identité non garantie)', { name });
}

/**
 * Shown in the time zone of this machine, so a certificate that ends close to midnight UTC may
 * show the neighbouring day.
 */
const shortDate = (iso: string) => new Date(iso).toLocaleDateString(mainLocale());
/**
 * Takes both the ISO strings of revocation answers and the milliseconds of a signing time.
 */
const shortMoment = (time: string | number) =>
  new Date(time).toLocaleString(mainLocale(), {
    day: '2-digit',
    month: '2-digit',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  });

/**
 * Gives one sentence at most: the first case that fits returns. The order counts, from a signature
 * that fails by itself, through revocation and later changes, down to the good ones, which rely on
 * all the cases above having been ruled out.
 */
function headOf(verdict: Verdict): string[] {
  const { status, kind, check, judged, declaredName, revocation, laterRevisions, later, laterSigners } = verdict;
  // With || rather than ??, an empty name in the certificate also falls through to the declared
  // one, and an empty declared one to the general word.
  const who = nameWithDoubt(
    judged?.report.name || declaredName || t('signataire inconnu'),
    judged,
    kind === 'timestamp',
  );
  // Without a decision, or without a known digest algorithm, a failed flag does not show that
  // anything was changed, so no sentence claims it. Otherwise one of the two failed: if the
  // integrity holds, it is the signature that doesn't match its certificate.
  if (!check.integrity || !check.signatureValid) {
    if (check.undecided || !check.digestAlgorithm) return [];
    return check.integrity
      ? [t('La signature ne correspond pas au certificat joint : elle n’est pas valable.')]
      : [t('Le contenu signé a été modifié : la signature n’est plus valable.')];
  }
  // Has to come before the test for 'invalid': statusOf turns a harmful revocation into just that
  // status, and the reader would get no sentence about it. The name may be that of an authority,
  // as reportOn puts whoever is revoked before the signer.
  if (revocation?.status === 'revoked' && !revocation.isHarmless)
    return [t('Le certificat de {x} a été révoqué par son autorité.', { x: revocation.name || t('ce signataire') })];
  // What is wrong with a time stamp stands among the notes.
  if (status === 'invalid') return [];
  // One sentence for the worst change; changesText lists the others.
  if (status === 'altered') {
    // Goes through ALTERED in the order in which it is written, not in that of the changes: for
    // 'forbidden' and 'pages' together, the sentence about pages is told.
    const [, text = ''] = Object.entries(ALTERED).find(([kind]) => later?.changes.includes(kind as ChangeKind)) ?? [];
    return [t(text, { who })];
  }
  // A single kind outside COMPLETED changes the wording: 'form' with 'comments' is still
  // "complété", 'form' with 'fields' is "modifié". If no end of a revision was counted, the number
  // told is 1, as something did follow.
  if (status === 'modified')
    return [
      later?.changes.every(kind => COMPLETED.has(kind))
        ? t(
            'Signature valide de {who}, mais le document a été complété après ({x} révision(s) ajoutée(s) : autre signature, formulaire rempli, commentaire…). La version signée, elle, est intacte.',
            { who, x: laterRevisions || 1 },
          )
        : t(
            'Signature valide de {who}, mais le document a été modifié après ({x} {x|révision ajoutée|révisions ajoutées}). La version signée, elle, est intacte.',
            { who, x: laterRevisions || 1 },
          ),
    ];
  // The altered and modified cases have returned by now, so the later signatures can be told as
  // additions that left this one intact.
  if (laterSigners.length)
    return [
      t('Signature valide de {who}. Le document a ensuite reçu {length} autre(s) signature(s) ({join}), ', {
        who,
        length: laterSigners.length,
        join: laterSigners.join(', '),
      }) + t('chacune dans sa propre révision. La version signée par cette personne est intacte.'),
    ];
  // The name stands in brackets here, which is why nameWithDoubt was told so for time stamps.
  if (kind === 'timestamp') return [t('Horodatage valide ({who}) : le document n’a pas été modifié depuis.', { who })];
  // Something was added after the signature, but of a kind that leaves it valid; the sentence
  // mentions it rather than passing over it.
  if (later?.validationData)
    return [
      t(
        'Signature valide de {x} : le document n’a pas été modifié depuis (informations de validation à long terme ajoutées ensuite).',
        { x: who },
      ),
    ];
  return [t('Signature valide de {who} : le document n’a pas été modifié depuis.', { who })];
}

/** What people add to a document that is signed. */
const COMPLETED: ReadonlySet<ChangeKind> = new Set(['form', 'comments', 'overlaid']);

/** What comes first, of several: the worst of them. */
const ALTERED: Partial<Record<ChangeKind, string>> = {
  pages: french(
    'Des pages ont été changées après la signature de {who}. Elle ne vaut que pour la version signée, qui est intacte.',
  ),
  covered: french(
    'Un ajout cache une partie de ce que {who} a signé. La signature ne vaut que pour la version signée, qui est intacte.',
  ),
  shown: french(
    'Un champ montre autre chose que lorsque {who} a signé. La signature ne vaut que pour la version signée, qui est intacte.',
  ),
  forbidden: french(
    'Le document a été changé plus que la signature de {who} ne le permet. Elle ne vaut que pour la version signée, qui est intacte.',
  ),
};

/** In the order in which they are told. */
const CHANGES: Readonly<Record<ChangeKind, string>> = {
  pages: french('des pages'),
  covered: french('du contenu signé qu’un ajout cache'),
  overlaid: french('du texte signé sur lequel est posée une autre signature, et qui reste lisible'),
  shown: french('ce que montre un champ dont la réponse est la même'),
  signatures: french('une signature qui était déjà là'),
  form: french('des réponses du formulaire'),
  fields: french('des champs du formulaire'),
  comments: french('des commentaires'),
  actions: french('ce que le document fait à son ouverture'),
  other: french('d’autres contenus'),
  damaged: french('un ajout que tous les lecteurs ne lisent pas de la même façon'),
  forbidden: french('un ajout que l’auteur n’a pas permis'),
};

/**
 * Lists the kinds in the order of CHANGES, whatever the order in which they were found.
 */
function changesText({ status, later }: Verdict): string[] {
  // An altered document needs two kinds for a list: 'pages' alone gives nothing, 'pages' and
  // 'form' give both, the first one being repeated so that the list is whole. With any other
  // status one kind is enough.
  const kinds = (Object.keys(CHANGES) as ChangeKind[]).filter(kind => later?.changes.includes(kind));
  // A single one that alters the document is told already.
  if (kinds.length < (status === 'altered' ? 2 : 1)) return [];
  return [t('Changé depuis la signature : {list}.', { list: kinds.map(kind => t(CHANGES[kind])).join(', ') })];
}

const outdatedText = ({ name, validTo }: CertificateReport) =>
  t(
    'Contrôle à la date du jour : le certificat de {name} n’est plus valable ({date}) ; la signature n’est pas reconnue à ce jour.',
    { name: name || t('ce signataire'), date: shortDate(validTo) },
  );

/**
 * Sentences that may stand together, unlike those of headOf: trust first, then what the dates say.
 */
function certificateTexts(judged: Judgement, provedAt: number | null): string[] {
  // validAtSigning is null when no time of signing is known. That is why it is compared with
  // false: not knowing must not read as "not valid".
  const { validAtSigning, expired, validTo, trust } = judged.report;
  // A proof helps only if it is no later than the end of the certificate. A time stamp from June
  // says nothing about a certificate that ended in May: the signature may have been made between
  // the two. The warning below is kept for trusted certificates, and left out where the signature
  // is already told to lie outside the validity.
  const isProved = provedAt !== null && provedAt <= Date.parse(validTo);
  return [
    trustText(judged),
    ...(validAtSigning === false ? [t('Le certificat n’était pas valide à la date de signature.')] : []),
    ...(expired
      ? [
          t('Certificat expiré depuis le {toLocaleDateString} (sans effet sur une signature faite avant).', {
            toLocaleDateString: shortDate(validTo),
          }),
        ]
      : []),
    ...(expired && validAtSigning !== false && trust === 'trusted' && !isProved
      ? [t('Aucun horodatage ne prouve que la signature a été faite avant cette date.')]
      : []),
  ];
}

/**
 * Each return narrows what is left: after the fault, 'selfSigned' and 'unknown', the certificate
 * is trusted, and only the source of that trust remains to be told.
 */
function trustText({ report: { trust, issuer, eutl, approved, chain }, path, fault }: Judgement): string {
  // The second argument says whether the fault lies with the signer's own certificate, the first
  // of the path, or with an authority above.
  if (fault) return faultText(fault, fault.certificate === path[0]);
  if (trust === 'selfSigned')
    return t('Certificat auto-signé : l’identité du signataire n’est garantie par aucune autorité.');
  if (trust === 'unknown')
    return t('Autorité « {issuer} » inconnue de ce poste : l’identité du signataire n’est pas garantie.', { issuer });
  // The European list goes before the workstation's own approval when both vouch.
  if (eutl)
    return t(
      'Source fiable : liste de confiance de l’UE (eIDAS) — autorité qualifiée « {x} », {provider} ({country}).',
      { x: eutl.service || eutl.provider, provider: eutl.provider, country: eutl.country },
    );
  // The highest of the chain, or the signer himself if nobody stands above him in it.
  const x = chain.at(-1);
  return approved
    ? t('Identité approuvée sur ce poste ({x}).', { x })
    : t('Certificat émis par une autorité reconnue par ce poste ({x}).', { x });
}

/**
 * Without an answer, tells why there is none.
 */
function revocationText({ report }: Judgement, { revocation, isAsked }: Verdict): string {
  if (!revocation) {
    if (!isAsked)
      return t(
        'La révocation éventuelle du certificat n’est pas vérifiée (pas d’interrogation de l’autorité en ligne).',
      );
    // Nobody stands above such a certificate, so revocationsOf has no pair to ask about.
    if (report.selfSigned) return t('Certificat auto-signé : aucune autorité à interroger sur sa révocation.');
    // Mirrors mayAsk in reportOn, which lets authorities be asked for trusted certificates only.
    // Change both together.
    return report.trust === 'trusted'
      ? t('Révocation non vérifiée : l’autorité du certificat n’est pas jointe à la signature.')
      : t('Révocation non vérifiée : seules les autorités reconnues par ce poste sont interrogées.');
  }
  return answerText(revocation);
}

/**
 * Names nobody, as it serves the signer and the authorities alike; messagesOf puts the name before
 * it for the latter.
 */
function answerText({ status, source, checkedAt, revokedAt, detail, isHarmless }: Revocation): string {
  if (status === 'good')
    return t('Certificat non révoqué ({x} de l’autorité{x2}).', {
      x: source === 'OCSP' ? t('répondeur OCSP') : t('liste de révocation'),
      x2: checkedAt ? `, ${shortMoment(checkedAt)}` : '',
    });
  // The ending hangs on isHarmless: proved on 3 March and revoked on 5 March, the signature stays
  // valid. Without a proved time it never does.
  if (status === 'revoked')
    return t('Certificat révoqué{x}{x2}', {
      x: revokedAt ? t(' le {formatDate}', { formatDate: shortMoment(revokedAt) }) : '',
      x2: isHarmless
        ? t(', après la signature horodatée : la signature reste valable.')
        : t(' : la signature n’est plus valable.'),
    });
  // Any status left over counts as not checked. The general reason is used only when the answer
  // brings no detail.
  return status === 'unknown'
    ? t('Révocation inconnue : {x}.', { x: detail ?? t('l’autorité ne connaît pas ce certificat') })
    : t('Révocation non vérifiée : {x}.', { x: detail ?? t('autorité injoignable') });
}

/**
 * Levels 1 and 2 are tested; whatever else comes is told as the most permissive one.
 */
function certificationText(level: CertificationLevel): string {
  if (level === 1) return t('aucune modification n’est permise après elle.');
  if (level === 2) return t('seuls le remplissage des formulaires et d’autres signatures sont permis après elle.');
  return t('le remplissage des formulaires, d’autres signatures et les commentaires sont permis après elle.');
}

/**
 * Tests for null, not for falsehood, as 0 is a time too.
 */
function dateText({ at, isProved }: SigningTime) {
  if (at === null) return [];
  const date = shortMoment(at);
  return [isProved ? t('Horodatée : {date}.', { date }) : t('Date déclarée par le signataire : {date}.', { date })];
}
