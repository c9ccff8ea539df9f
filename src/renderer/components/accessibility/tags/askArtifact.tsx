import { useState } from 'react';
import type { ArtifactKind } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { Checkbox, FieldGroup, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';
import { ARTIFACT_TYPES, SIDES } from './tagWords';

/** As what the content of a tag is to be passed over; null when it is not. */
export const askArtifact = (role: string) =>
  showPrompt<ArtifactKind | null>(done => <ArtifactDialog role={role} done={done} />);

function ArtifactDialog({ role, done }: { role: string; done(kind: ArtifactKind | null): void }) {
  const [type, setType] = useState<string>('');
  const [attached, setAttached] = useState<readonly string[]>([]);
  const isPagination = type === 'Pagination';
  const kind = { ...(type && { type }), ...(isPagination && attached.length > 0 && { attached }) };
  return (
    <Dialog
      title={t('Changer <{role}> en artefact', { role })}
      size="small"
      onClose={() => done(null)}
      answer={{ label: t('Changer en artefact'), give: () => done(kind) }}
    >
      <p className="hint">
        {t('Son contenu (décor, en-tête, pied de page) ne sera plus lu par les lecteurs d’écran.')}
      </p>
      <Select label={t('Sorte d’artefact')} value={type} options={ARTIFACT_TYPES} onChange={setType} />
      {isPagination && (
        <FieldGroup label={t('Appliquer aux côtés :')}>
          {SIDES.map(({ value, label }) => (
            <Checkbox
              key={value}
              label={label}
              checked={attached.includes(value)}
              onChange={on => setAttached(on ? [...attached, value] : attached.filter(side => side !== value))}
            />
          ))}
        </FieldGroup>
      )}
    </Dialog>
  );
}
