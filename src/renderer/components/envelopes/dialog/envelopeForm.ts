import type { PortfolioField, PortfolioLayout } from '../../../../core/attachments/portfolio';
import { defaultPortfolioLayout, isStandard } from '../../../../core/attachments/portfolio';
import type { ChosenFile } from '../../../../core/envelopes/chosenFiles';
import type { EnvelopeOptions, Opening } from '../../../../core/envelopes/envelope';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import { readTyped, type TypedValues } from '../../../../core/envelopes/typedValues';
import { passwordBytes, usedAlgorithm } from '../../../../core/pdf/encryption/passwordBytes';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import type { ProtectionPlan } from '../../../../core/protection/plans/plan';
import type { DocumentSecurity } from '../../../../core/protection/security';
import type { SignaturePlan } from '../../../../core/signing/plans';
import { compact } from '../../../../shared/compact';
import { isNamedPdf, withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';

export interface EnvelopeForm {
  kind: EnvelopeOptions['kind'];
  template?: EnvelopeTemplate | undefined;
  /** By their labels: another template may ask for the same. */
  fields: TypedValues;
  /** Once the user has typed it: until then see `shownTitle`. */
  title?: string | undefined;
  sender: string;
  message: string;
  /** The open document comes first. */
  joinsDocument: boolean;
  files: readonly ChosenFile[];
  /** The passwords of single pieces, by their ids. */
  ownPasswords: TypedValues;
  plan?: ProtectionPlan | undefined;
  password: string;
  confirmation: string;
  rightsPassword: string;
  scope: 'all' | 'attachments';
  signaturePlan?: SignaturePlan | undefined;

  // Of portfolios.
  cover: 'generated' | 'firstFile';
  converts: boolean;
  /** What is converted is finished by this creation profile. */
  profileId: string;
  tree: boolean;
  /** Once the user has changed it. The file shown first is named by its id. */
  layout?: PortfolioLayout | undefined;
  /** By the ids of the pieces. */
  values: Readonly<Record<string, TypedValues>>;
}

/** As a function, it goes by what the form is then. */
export type FormChange = Partial<EnvelopeForm> | ((form: EnvelopeForm) => Partial<EnvelopeForm>);

/** The open document, among the ids of pieces. */
export const DOCUMENT = 'document';

/** What is to be known of it. */
export interface JoinedDocument {
  /** With ".pdf". */
  name: string;
  /** Absent for one that lies on no disk. */
  location: string | undefined;
  /** The file is encrypted, and stays so. */
  isLocked: boolean;
}

export interface Plans {
  protection: readonly ProtectionPlan[];
  signature: readonly SignaturePlan[];
}

/** Plans that it does not name stay as they are. */
export function withTemplate(form: EnvelopeForm, template: EnvelopeTemplate | undefined, plans: Plans): EnvelopeForm {
  const { protectionPlanId, signaturePlanId } = template ?? {};
  return {
    ...form,
    template,
    plan: plans.protection.find(({ id }) => id === protectionPlanId) ?? form.plan,
    signaturePlan: plans.signature.find(({ id }) => id === signaturePlanId) ?? form.signaturePlan,
  };
}

/** The open document joins once, as it is on the screen. */
export const withoutTwin = (form: EnvelopeForm, document: JoinedDocument | undefined): EnvelopeForm =>
  form.joinsDocument && document?.location
    ? { ...form, files: form.files.filter(({ location }) => location !== document.location) }
    : form;

export const hasFolders = ({ files }: EnvelopeForm) => files.some(({ folder }) => folder);

export const layoutOf = (form: EnvelopeForm) => form.layout ?? defaultPortfolioLayout(hasFolders(form));

/** Another lock would undo the one that it has, and what its author forbids. */
export const takesPassword = (file: ChosenFile) => isNamedPdf(file) && !file.isLocked;

/** The columns of the user's own, which he fills in beside each piece. */
export const columnsOf = (form: EnvelopeForm): readonly PortfolioField[] =>
  form.kind === 'portfolio' ? layoutOf(form).fields.filter(({ kind }) => !isStandard(kind)) : [];

/** Whether the envelope is only for people: others open with a password, or freely. */
export const isForPeople = ({ plan }: EnvelopeForm) => !!plan?.certificates;

export const needsPassword = (form: EnvelopeForm) =>
  !isForPeople(form) &&
  // Without one, nothing would be encrypted.
  (form.scope === 'attachments' || (form.kind === 'envelope' && (!form.plan || form.plan.openPassword)));

/** A plan may restrict nothing, although it says so. */
export const needsRightsPassword = (form: EnvelopeForm) =>
  !isForPeople(form) && !!form.plan?.restrict && Object.values(form.plan.permissions).includes(false);

export const openingOf = (form: EnvelopeForm): Opening =>
  isForPeople(form) ? 'certificate' : form.password ? 'password' : 'none';

/** Who has no password or certificate can't read what is in it. */
export const isClosed = (form: EnvelopeForm) => needsPassword(form) || openingOf(form) !== 'none';

/**
 * Everybody reads it: it names the file and the message too. So that of a closed envelope is never taken from the
 * document in it.
 */
export const shownTitle = (form: EnvelopeForm, document: JoinedDocument | undefined) =>
  form.title ?? (document && !isClosed(form) ? withoutPdf(document.name) : '');

/** By password. Null for an envelope that anyone opens and changes, and for one that is encrypted for people. */
export function securityOf(form: EnvelopeForm): DocumentSecurity | null {
  const { plan, password, rightsPassword, scope } = form;
  const restricts = needsRightsPassword(form);
  if (isForPeople(form) || (!password && !restricts)) return null;
  return compact({
    userPassword: password,
    ownerPassword: restricts ? rightsPassword : '',
    permissions: (restricts && plan?.permissions) || ALL_PERMISSIONS,
    algorithm: plan?.algorithm ?? 'AES-256',
    scope: scope === 'attachments' ? scope : undefined,
  });
}

/** A card or a certificate of the system. Any other plan asks for a certificate file. */
export const signsBySystem = ({ source, thumbprint }: SignaturePlan) => source === 'windows' && !!thumbprint;

const SHORTEST = 4;
const isTooShort = (password: string) => password.length > 0 && password.length < SHORTEST;

/** Why it can't be made yet. */
export function refusalOf(form: EnvelopeForm, document: JoinedDocument | undefined, hasKey: boolean) {
  const { files, signaturePlan, ownPasswords } = form;
  const joined = form.joinsDocument ? document : undefined;
  if (!joined && files.length === 0) return t('Ajoutez au moins une pièce.');
  const pieces = [
    ...(joined && !joined.isLocked ? [DOCUMENT] : []),
    ...files.filter(takesPassword).map(({ id }) => id),
  ];
  const own = pieces.flatMap(id => ownPasswords[id] || []);
  if (own.some(isTooShort))
    return t('Mot de passe propre à une pièce trop court (4 caractères au moins), ou laissez-le vide.');
  if (signaturePlan && (own.length > 0 || joined?.isLocked))
    return t(
      'Une pièce protégée par son propre mot de passe ne peut pas être signée (le chiffrement déferait la signature) : retirez ce mot de passe ou le plan de signature.',
    );
  if (signaturePlan && !signsBySystem(signaturePlan) && !hasKey)
    return t('Plan de signature « {name} » : choisissez le fichier du certificat (.pfx, .p12) et son mot de passe.', {
      name: signaturePlan.name,
    });
  const columns = columnsOf(form);
  const ids = [...(joined ? [DOCUMENT] : []), ...files.map(({ id }) => id)];
  return failureOf(() => ids.map(id => readTyped(columns, form.values[id]))) ?? passwordRefusal(form);
}

function failureOf(check: () => unknown) {
  try {
    check();
    return undefined;
  } catch (error) {
    return describeLoadError(error);
  }
}

function passwordRefusal(form: EnvelopeForm) {
  const { plan, password, confirmation, rightsPassword } = form;
  if (isForPeople(form)) return undefined;
  if (needsPassword(form) && password.length < SHORTEST)
    return t('Choisissez un mot de passe d’au moins 4 caractères : il protège toutes les pièces.');
  if (isTooShort(password)) return t('Mot de passe trop court (4 caractères au moins), ou laissez-le vide.');
  if (password !== confirmation) return t('Les deux mots de passe ne correspondent pas.');
  if (needsRightsPassword(form) && rightsPassword.length < SHORTEST)
    return t(
      'Le plan « {name} » restreint les droits : choisissez un mot de passe des droits (4 caractères au moins).',
      { name: plan?.name ?? '' },
    );
  if (needsRightsPassword(form) && rightsPassword === password)
    return t('Le mot de passe des droits doit différer du mot de passe d’ouverture.');
  const security = securityOf(form);
  return (
    security &&
    failureOf(() => {
      for (const each of [security.userPassword, security.ownerPassword]) passwordBytes(each, usedAlgorithm(security));
    })
  );
}
