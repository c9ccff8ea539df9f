import type { ComponentProps } from 'react';
import { t } from '../../../i18n';

/** The element in which a text is typed: its `ref` is that of `useTypedBox`. */
export const TypedField = (props: ComponentProps<'div'>) => (
  // biome-ignore lint/a11y/useSemanticElements: a text area has no formats
  <div
    role="textbox"
    aria-multiline="true"
    aria-label={t('Texte')}
    tabIndex={0}
    contentEditable
    suppressContentEditableWarning
    {...props}
  />
);
