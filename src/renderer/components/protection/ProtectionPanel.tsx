/*
 * Shows the restrictions the open document came with, the protection the next save will write, and
 * the plans that can be applied. The first two are worked out from the document state on each
 * render, by comparing the current extras with the saved ones. The list of plans is a memoized
 * component with its own subscription, so edits to the document do not render it. Its rows apply,
 * copy or delete a plan through the shared plan actions, and can be dragged by id.
 */
import './ProtectionPanel.css';
import { type DragEvent, memo, useId, useMemo, useState } from 'react';
import type { DocumentExtras } from '../../../core/document/extras';
import { type DocumentRights, deniedRights, permissionsOf } from '../../../core/pdf/encryption/permissions';
import {
  PERMISSION_LABELS,
  permissionsInForce,
  printsLow,
  shortAlgorithm,
} from '../../../core/protection/plans/labels';
import type { ProtectionPlan } from '../../../core/protection/plans/plan';
import { isProtected } from '../../../core/protection/security';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { builtinPlans, useOwnProtectionPlans } from '../../state/protection/protectionPlans';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Button, IconButton } from '../kit/controls/Button';
import { CommandButton } from '../kit/controls/CommandButton';
import { Heading } from '../kit/dialogs/Section';
import { LongList } from '../kit/lists/LongList';
import { ContextMenu } from '../kit/menus/Menu';
import { PanelTitle } from '../kit/PanelTitle';
import { applyProtectionPlan, copyProtectionPlan, deletePlan } from './planActions';
import { PLAN_DRAG } from './planDrops';

/**
 * The order here is the order of the buttons.
 */
const ACTIONS: readonly CommandId[] = [
  'protect',
  'protectCertificates',
  'removeProtection',
  'unlockRights',
  'digitalSign',
  'verifySignatures',
  'identities',
  'sanitize',
];

/**
 * Turns the rights into lines that name what is refused. A granted right maps to an empty array,
 * which `flatMap` drops, so only refusals leave a label.
 */
function authorDenials(rights: DocumentRights): string[] {
  const permissions = permissionsOf(rights);
  const withheld = Object.entries(PERMISSION_LABELS).flatMap(([right, label]) =>
    permissions[right as keyof typeof PERMISSION_LABELS] ? [] : t(label),
  );
  // Low resolution and assembly have no box among the main labels, so they are added by hand. Each
  // is false when there is nothing to say, and the filter takes it out.
  const isLow = rights.printing === 'low' && t('Impression en basse résolution seulement.');
  const isFixed = !rights.assembling && t('Assemblage (insérer, supprimer, faire pivoter des pages)');
  return [...withheld, isLow, isFixed].filter(line => line !== false);
}

/** What the next save will protect. */
function protectionLines({ security, certificates }: DocumentExtras): string[] {
  // Certificates are looked at first: when they are present, the password security is not
  // described at all.
  if (certificates) {
    const { recipients, algorithm, reopened } = certificates;
    // For a document reopened with its original recipients, the algorithm it already has goes
    // before the one in the settings. The lines then say that the recipients are unchanged instead
    // of counting them.
    const algo = shortAlgorithm(reopened?.algorithm ?? algorithm);
    if (reopened) return [t('Destinataires d’origine du document (inchangés).'), `${t('Chiffrement : ')}${algo}.`];
    return [t('Chiffrement par certificat : {n} destinataire(s), {algo}.', { n: recipients.length, algo })];
  }
  // Also narrows `security`, which may be null, before it is taken apart.
  if (!isProtected(security)) return [];
  const { userPassword, ownerPassword, permissions, algorithm } = security;
  // The permissions that hold under this algorithm, which may differ from those ticked: old 40-bit
  // RC4 knows only four rights.
  const inForce = permissionsInForce(permissions, algorithm);
  // Refusals are listed only when there is an owner password. Without one the text is empty and
  // its line disappears below.
  const denied = ownerPassword ? deniedRights(inForce).join(', ') : '';
  // The lines on opening and encryption are there in every case. The other two may be empty,
  // undefined or false, and the filter removes them: a document with just an opening password gets
  // two lines.
  return [
    userPassword ? t('Ouverture : mot de passe exigé.') : t('Ouverture : sans mot de passe.'),
    `${t('Chiffrement : ')}${shortAlgorithm(algorithm)}.`,
    denied && t('Interdit sans le mot de passe propriétaire : {join}.', { join: denied }),
    ownerPassword && printsLow(inForce) && t('Impression en basse résolution seulement (150 ppp).'),
  ].filter(line => !!line) as string[];
}

/**
 * There is no dialog here to show an error in, so the deletion goes through `app.run` under a name
 * for the action.
 */
const removePlan = (app: AppWindow, id: string) =>
  app.run(t('suppression du plan de protection'), () => deletePlan(id));

/**
 * The text of a line is its key, so the lines of one list must differ.
 */
const Lines = ({ children }: { children: readonly string[] }) => (
  <ul>
    {children.map(line => (
      <li key={line}>{line}</li>
    ))}
  </ul>
);

export default function ProtectionPanel() {
  // Takes the first source that has rights. If several restricted files were combined, the panel
  // describes only the earliest of them in the list.
  const rights = useSlice(documentState, ({ sources }) => sources.find(source => source.rights)?.rights);
  const extras = useSlice(documentState, ({ extras }) => extras);
  // The extras as they were last saved, to set against the current ones.
  const { extras: saved } = useSlice(documentState, ({ saved }) => saved);
  const lines = protectionLines(extras);
  // Security is compared by reference: a new object with equal content counts as unsaved. For
  // certificates, undefined and null both mean none, so they are made equal first. When the two
  // differ, the message depends on whether the saved state had any protection: an old one still in
  // the file, or none yet.
  const isSaved = saved.security === extras.security && (saved.certificates ?? null) === (extras.certificates ?? null);
  return (
    <div className="protection-panel">
      <PanelTitle>{t('Protection')}</PanelTitle>
      <div>
        <section>
          <Heading icon="file">{t('Document ouvert')}</Heading>
          {rights ? (
            <>
              <p>{t('L’auteur de ce document interdit ou limite :')}</p>
              <Lines>{authorDenials(rights)}</Lines>
            </>
          ) : (
            <p className="hint">{t('Aucune restriction de l’auteur.')}</p>
          )}
        </section>
        <section>
          <Heading icon="save">{t('À l’enregistrement')}</Heading>
          {lines.length ? <Lines>{lines}</Lines> : <p className="hint">{t('Aucune protection.')}</p>}
          {!isSaved && (
            <p className="trouble" role="status">
              {protectionLines(saved).length
                ? t('Le fichier garde son ancienne protection tant que vous n’enregistrez pas.')
                : t('Le fichier n’est pas encore protégé : enregistrez-le.')}
            </p>
          )}
        </section>
        <Plans />
        <div className="protection-actions">
          {ACTIONS.map(command => (
            <CommandButton key={command} command={command} />
          ))}
        </div>
      </div>
    </div>
  );
}

/**
 * An estimate of the height of a row, in pixels, passed to the list with each plan.
 */
const ROW_PX = 36;

/** The document changes often, the plans hardly ever. */
const Plans = memo(function Plans() {
  const app = useAppWindow();
  const own = useOwnProtectionPlans();
  // Built-in plans come first, then the user's own. The array keeps its identity until `own`
  // changes, so opening the menu does not hand the list new rows.
  const rows = useMemo(
    () => [...builtinPlans, ...own].map(plan => ({ key: plan.id, likelyHeight: ROW_PX, plan })),
    [own],
  );
  // One menu serves all the rows. It remembers the plan it was opened on and where the pointer
  // was; null means closed.
  const [menu, setMenu] = useState<{ x: number; y: number; plan: ProtectionPlan } | null>(null);
  return (
    <section>
      <Heading icon="lock">{t('Plans de protection')}</Heading>
      <p className="hint">{t('Glissez un plan sur la page pour l’appliquer, ou cliquez sur Appliquer.')}</p>
      <LongList className="protection-plans" role="list" rows={rows} selectedKey={undefined} arrangement={undefined}>
        {({ plan }) => <PlanRow plan={plan} onMenu={setMenu} />}
      </LongList>
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[
            { label: t('Appliquer au document'), onClick: () => applyProtectionPlan(app, menu.plan.id) },
            { label: t('Copier'), onClick: () => copyProtectionPlan(app, menu.plan.id) },
            !menu.plan.builtin && { label: t('Supprimer'), onClick: () => removePlan(app, menu.plan.id) },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </section>
  );
});

interface PlanRowProps {
  plan: ProtectionPlan;
  onMenu(menu: { x: number; y: number; plan: ProtectionPlan }): void;
}

/**
 * A row offers the same actions as the context menu, which belongs to the parent and is opened
 * through `onMenu`. Built-in plans have no delete button, just as they have no delete entry there.
 */
function PlanRow({ plan, onMenu }: PlanRowProps) {
  const app = useAppWindow();
  const { id, name, description, openPassword, certificates, builtin } = plan;
  // A plan with certificates is labelled as such even if it also has an opening password. With
  // neither, the value is falsy and no label is rendered.
  const kind = certificates ? t('certificat') : openPassword && t('mot de passe');
  // The buttons read the same in every row, so they refer to the plan's name by this id, which
  // lets a screen reader tell them apart.
  const nameId = useId();

  function startDrag({ dataTransfer, currentTarget }: DragEvent) {
    // Only the id travels, under a type of its own, so a drop target can recognise a plan and must
    // look it up.
    dataTransfer.setData(PLAN_DRAG, id);
    dataTransfer.effectAllowed = 'copy';
    // The first child is the paragraph with the name. It is used as the picture under the pointer,
    // in place of the whole row with its buttons.
    if (currentTarget.firstElementChild) dataTransfer.setDragImage(currentTarget.firstElementChild, 0, 0);
  }
  // A double click applies the plan unless it lands on a button. Without that test, a double click
  // on the apply button would run the action three times: once for each click and once more for
  // the pair.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a long list has no elements of a list
    <div
      role="listitem"
      className="protection-plan"
      title={description || undefined}
      draggable
      onDragStart={startDrag}
      onDoubleClick={({ target }) =>
        target instanceof Element && !target.closest('button') && applyProtectionPlan(app, id)
      }
      onContextMenu={click => {
        // Keeps the browser's own menu from opening over this one.
        click.preventDefault();
        // Coordinates relative to the window, not to the row or the scrolled list.
        onMenu({ x: click.clientX, y: click.clientY, plan });
      }}
    >
      <p id={nameId}>
        {name}
        {kind && <span className="hint"> · {kind}</span>}
      </p>
      <Button aria-describedby={nameId} onClick={() => applyProtectionPlan(app, id)}>
        {t('Appliquer')}
      </Button>
      <IconButton
        icon="copy"
        label={t('Copier ce plan pour en faire une variante')}
        aria-describedby={nameId}
        onClick={() => copyProtectionPlan(app, id)}
      />
      {!builtin && (
        <IconButton
          icon="dismiss"
          label={t('Supprimer ce plan')}
          aria-describedby={nameId}
          onClick={() => removePlan(app, id)}
        />
      )}
    </div>
  );
}
