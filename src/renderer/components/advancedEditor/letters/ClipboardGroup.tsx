/*
 * Lays out paste, cut, copy and the format painter as a ribbon group, with the work left to the
 * tools named.
 */
import { t } from '../../../i18n';
import { useSlice } from '../../../window/hooks';
import { RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ToolButton } from '../ToolButton';
import { painter } from './painter';

/** Of the text that is being typed. */
export const ClipboardGroup = () => (
  <RibbonGroup label={t('Presse-papiers')} icon="paste">
    <ToolButton tool="paste" />
    <RibbonStack>
      <ToolButton tool="cut" />
      <ToolButton tool="copy" />
      <PainterButton />
    </RibbonStack>
  </RibbonGroup>
);

/**
 * Shown pressed for as long as the painter's state holds a `stop`.
 */
const PainterButton = () => <ToolButton tool="painter" pressed={useSlice(painter, ({ stop }) => !!stop)} />;
