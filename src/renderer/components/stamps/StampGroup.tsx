import { useId } from 'react';
import type { CustomStamp } from '../../../core/comments/customStamp';
import { t } from '../../i18n';
import { Icon } from '../../icons/Icon';
import { Button } from '../kit/controls/Button';
import { StampPreview } from '../kit/pages/StampPreview';
import { type StampEvents, StampTiles } from './StampTiles';

interface StampGroupProps {
  name: string;
  stamps: readonly CustomStamp[];
  /** The stamp that stands for the group. */
  icon: CustomStamp | undefined;
  /** While the user searches. */
  isSought: ((stamp: CustomStamp) => boolean) | undefined;
  folded: boolean;
  onFold(): void;
  events: StampEvents;
}

export function StampGroup({ name, stamps, icon, isSought, folded, onFold, events }: StampGroupProps) {
  const listId = useId();
  const shown = isSought ? stamps.filter(isSought) : stamps;
  if (isSought && !shown.length) return null;
  const isOpen = !folded || !!isSought;
  return (
    <div className="stamp-group">
      <Button
        kind="plain"
        className="stamp-group-fold"
        title={isOpen ? t('Réduire') : t('Développer')}
        aria-expanded={isOpen}
        aria-controls={listId}
        onClick={onFold}
      >
        <Icon name={isOpen ? 'chevronDown' : 'chevronRight'} className="sign" />
        {icon && <GroupIcon stamp={icon} />}
        <span className="stamp-group-name">{name}</span> ({stamps.length})
      </Button>
      <div id={listId} hidden={!isOpen}>
        <StampTiles stamps={shown} {...events} />
        {!stamps.length && <p className="hint">{t('Groupe vide : clic droit sur un tampon › Classer.')}</p>}
      </div>
    </div>
  );
}

const GroupIcon = ({ stamp }: { stamp: CustomStamp }) => (
  <span className="stamp-group-icon stamp-paper" aria-hidden="true">
    {stamp.image ? <StampPreview stamp={stamp} /> : Array.from(stamp.label).slice(0, 2).join('')}
  </span>
);
