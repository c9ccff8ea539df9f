import { type ComponentType, type ReactNode, useState } from 'react';
import { Button } from '../../components/kit/controls/Button';
import { Row } from '../../components/kit/controls/fields';
import { Section } from '../../components/kit/dialogs/Section';
import { t } from '../../i18n';
import type { SectionIcon } from '../../icons/SectionBadge';
import { RemoveButton } from './RemoveButton';

interface DialogSectionProps<Value, Given> {
  icon: SectionIcon;
  title: string;
  value: Value | null;
  /** What is set, in words. */
  summary: ReactNode;
  /** On the button, while nothing is set. */
  addLabel?: string;
  Dialog: ComponentType<{ value: Value | null; onApply(value: Given | null): void; onClose(): void }>;
  onChange(value: Given | null): void;
  children?: ReactNode;
}

/** A treatment that has a dialog of its own. */
export function DialogSection<Value, Given>(props: DialogSectionProps<Value, Given>) {
  const { icon, title, value, summary, addLabel = t('Ajouter…'), Dialog, onChange, children } = props;
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Section icon={icon} title={title}>
        <Row>
          <div className="profile-choice">{summary}</div>
          <Button onClick={() => setOpen(true)}>{value ? t('Modifier…') : addLabel}</Button>
          {value && <RemoveButton onRemove={() => onChange(null)} />}
        </Row>
        {children}
      </Section>
      {isOpen && <Dialog value={value} onApply={onChange} onClose={() => setOpen(false)} />}
    </>
  );
}
