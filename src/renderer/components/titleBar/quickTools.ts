/*
 * Gives each quick access bar its catalogue of tools and finds the label of a tool in it.
 */
import { ADVANCED_TOOLS } from '../../advancedTools';
import { COMMANDS } from '../../commands';
import type { QuickMode } from '../../state/frame/quickAccess';

/** What each of the two bars can hold. */
export const QUICK_TOOLS: Record<QuickMode, Readonly<Record<string, { label: string; description?: string }>>> = {
  normal: COMMANDS,
  advanced: ADVANCED_TOOLS,
};

/**
 * An id that the catalogue does not hold is shown as itself.
 */
export const quickLabel = (mode: QuickMode, id: string) => QUICK_TOOLS[mode][id]?.label ?? id;
