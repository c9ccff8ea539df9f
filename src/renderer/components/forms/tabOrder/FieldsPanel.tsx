import './FieldsPanel.css';
import { useState } from 'react';
import { t } from '../../../i18n';
import { formsAreRead } from '../../../state/forms/forms';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { ContextMenu } from '../../kit/menus/Menu';
import { PanelTitle } from '../../kit/PanelTitle';
import { FieldList } from './FieldList';
import { fieldList, isField, type ListedField } from './listedFields';
import { OptionsMenu } from './OptionsMenu';
import { removeAllFields } from './removeAllFields';
import { openField, showField } from './showField';

export default function FieldsPanel() {
  const app = useAppWindow();
  const rows = useSlice(fieldList);
  const areRead = useSlice(formsAreRead);
  const [menu, setMenu] = useState<{ x: number; y: number; listed: ListedField } | null>(null);
  const n = rows.filter(isField).length;

  return (
    <section className="fields-panel" aria-label={t('Champs du formulaire')}>
      <PanelTitle>{t('Champs')}</PanelTitle>
      <OptionsMenu hasFields={n > 0} />
      {n > 0 && areRead ? (
        <>
          <p className="hint">
            {t(
              '{n} champ(s), numérotés dans l’ordre de tabulation. Clic : sélectionner ; double-clic ou clic droit : propriétés ; ▲ ▼ : changer l’ordre de tabulation.',
              { n },
            )}
          </p>
          <FieldList
            rows={rows}
            onMenu={(listed, at) => {
              showField(app, listed);
              setMenu({ ...at, listed });
            }}
          />
          <Button icon="delete" onClick={() => removeAllFields(app)}>
            {t('Supprimer tous les champs')}
          </Button>
        </>
      ) : (
        <p className="hint">{areRead ? t('Aucun champ de formulaire dans ce document.') : t('Lecture…')}</p>
      )}
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={[{ label: t('Propriétés…'), onClick: () => openField(app, menu.listed) }]}
          onClose={() => setMenu(null)}
        />
      )}
    </section>
  );
}
