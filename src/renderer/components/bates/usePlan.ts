import { type BatesResume, resumed } from '../../../core/bates/resume';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { batesChoices } from '../../state/bates/batesDialog';
import { useResume } from '../../state/bates/resume';
import { headerFooterTemplates } from '../../state/decorations/headerFooterTemplates';
import { useSlice } from '../../window/hooks';

export interface Plan {
  /** Empty for none, also when the chosen one has been deleted. */
  name: string;
  /** What its last job has left. */
  previous: BatesResume | undefined;
  goesOn: boolean;
  /** The settings that count: of the dialog, or going on after that job. */
  settings: HeaderFooterSettings;
}

export function usePlan(): Plan {
  const { plan, goesOn: wantsToGoOn, settings } = useSlice(batesChoices);
  const name = headerFooterTemplates.useEntries().some(({ name }) => name === plan) ? plan : '';
  const previous = useResume(name);
  const goesOn = wantsToGoOn && !!previous;
  return { name, previous, goesOn, settings: goesOn ? resumed(settings, previous) : settings };
}
