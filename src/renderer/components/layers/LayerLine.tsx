import { t } from '../../i18n';
import { IconButton } from '../kit/controls/Button';
import { Checkbox } from '../kit/controls/fields';
import { type LayerRow, layerLabel } from './layerRows';

/** Of one level. */
const INDENT = 16;

interface LayerLineProps {
  row: LayerRow;
  locked: boolean;
  editable: boolean;
  collapsed: boolean;
  onFold(isFolded: boolean): void;
  onShow(visible: boolean): void;
  onLock(): void;
  onProperties(): void;
}

export function LayerLine({ row, locked, editable, collapsed, ...on }: LayerLineProps) {
  const label = layerLabel(row);
  const { id, name, depth, visible, hasChildren } = row;
  return (
    <li className="layer" style={{ paddingLeft: 2 + INDENT * depth }}>
      {hasChildren ? (
        <IconButton
          icon={collapsed ? 'chevronRight' : 'chevronDown'}
          label={collapsed ? t('Développer le groupe') : t('Réduire le groupe')}
          aria-expanded={!collapsed}
          onClick={() => on.onFold(!collapsed)}
        />
      ) : (
        <span className="layer-fold" />
      )}
      {id ? (
        // biome-ignore lint/a11y/noStaticElementInteractions: the button beside it opens the same
        <span className="layer-name" onDoubleClick={editable ? on.onProperties : undefined}>
          <Checkbox
            label={label}
            title={locked ? t('Calque verrouillé : déverrouillez-le pour changer son affichage') : label}
            checked={visible}
            disabled={locked}
            onChange={on.onShow}
          />
        </span>
      ) : (
        <span className="layer-name" title={name}>
          {name}
        </span>
      )}
      {id && (editable || locked) && (
        <IconButton
          icon={locked ? 'protect' : 'removeProtection'}
          label={
            locked
              ? t('Verrouillé : cliquer pour le déverrouiller')
              : t('Verrouiller ce calque (son affichage ne se change plus, ici et dans les autres lecteurs)')
          }
          aria-pressed={locked}
          disabled={!editable}
          onClick={on.onLock}
        />
      )}
      {id && editable && (
        <IconButton
          icon="settings"
          label={t('Propriétés du calque (nom, état à l’ouverture, affichage, impression, export)')}
          onClick={on.onProperties}
        />
      )}
    </li>
  );
}
