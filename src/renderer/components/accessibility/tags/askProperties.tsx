import { useRef, useState } from 'react';
import type { TableAttributes, TagNode, TagProperties } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { Field, optionsOf, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Proposals } from '../../kit/controls/Proposals';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';
import { PROPOSING } from '../../kit/keys/focus';

const SCOPES = optionsOf({ '': t('non définie'), Row: t('ligne'), Column: t('colonne'), Both: t('les deux') });

const TEXTS = [
  ['alt', t('Texte de remplacement')],
  ['actualText', t('Texte réel')],
  ['expansion', t('Texte développé (abréviation)')],
  ['lang', t('Langue')],
  ['title', t('Titre')],
] as const;

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

interface PropertiesProps {
  node: TagNode;
  /** The roles that are proposed. */
  roles: readonly string[];
  done(properties: TagProperties | null): void;
}

/** What a tag says of its content; null when the user leaves it as it was. */
export const askProperties = (node: TagNode, roles: readonly string[]) =>
  showPrompt<TagProperties | null>(done => <PropertiesDialog node={node} roles={roles} done={done} />);

function PropertiesDialog({ node, roles, done }: PropertiesProps) {
  const { standard, table = {} } = node;
  const [role, setRole] = useState(node.role);
  const [texts, setTexts] = useState(() => Object.fromEntries(TEXTS.map(([field]) => [field, node[field] ?? ''])));
  const [classes, setClasses] = useState(node.classes.join(' '));
  const [scope, setScope] = useState<string>(table.scope ?? '');
  const [spans, setSpans] = useState({ rowSpan: table.rowSpan ?? 1, colSpan: table.colSpan ?? 1 });
  const [headers, setHeaders] = useState((table.headers ?? []).join(' '));
  const [summary, setSummary] = useState(table.summary ?? '');
  const roleField = useRef<HTMLInputElement>(null);
  const isCell = standard === 'TH' || standard === 'TD';

  function attributes(): TableAttributes {
    if (!isCell) return summary.trim() ? { summary: summary.trim() } : {};
    return {
      ...(standard === 'TH' && scope && { scope: scope as TableAttributes['scope'] & string }),
      ...(spans.rowSpan > 1 && { rowSpan: spans.rowSpan }),
      ...(spans.colSpan > 1 && { colSpan: spans.colSpan }),
      ...(headers.trim() && { headers: wordsOf(headers) }),
    };
  }
  const give = () =>
    done({
      role,
      ...texts,
      classes: wordsOf(classes),
      ...((isCell || standard === 'Table') && { table: attributes() }),
    });

  return (
    <Dialog
      title={t('Propriétés de la balise')}
      onClose={() => done(null)}
      answer={{ label: t('Appliquer'), give, disabled: !role.trim() }}
    >
      <Field label={t('Type')}>
        <input {...PROPOSING} ref={roleField} value={role} onChange={({ target }) => setRole(target.value)} />
      </Field>
      <Proposals field={roleField} text={role} write={setRole} entries={roles} />
      {TEXTS.map(([field, label]) => (
        <Field key={field} label={label}>
          <input
            value={texts[field]}
            placeholder={field === 'lang' ? 'fr-FR' : undefined}
            onChange={({ target }) => setTexts({ ...texts, [field]: target.value })}
          />
        </Field>
      ))}
      <Field label={t('Classes d’attributs (séparées par des espaces)')}>
        <input value={classes} onChange={({ target }) => setClasses(target.value)} />
      </Field>
      {standard === 'TH' && <Select label={t('Portée (Scope)')} value={scope} options={SCOPES} onChange={setScope} />}
      {isCell && (
        <>
          <Row>
            <Field label={t('Étendue de ligne (RowSpan)')}>
              <NumberField
                value={spans.rowSpan}
                min={1}
                max={200}
                onChange={rowSpan => setSpans({ ...spans, rowSpan })}
              />
            </Field>
            <Field label={t('de colonne (ColSpan)')}>
              <NumberField
                value={spans.colSpan}
                min={1}
                max={100}
                onChange={colSpan => setSpans({ ...spans, colSpan })}
              />
            </Field>
          </Row>
          <Field label={t('ID des cellules d’en-tête (Headers, séparés par des espaces)')}>
            <input value={headers} onChange={({ target }) => setHeaders(target.value)} />
          </Field>
        </>
      )}
      {standard === 'Table' && (
        <Field label={t('Résumé du tableau (Summary)')}>
          <input value={summary} onChange={({ target }) => setSummary(target.value)} />
        </Field>
      )}
    </Dialog>
  );
}
