import type { PrintProfile } from '../../../core/printProfiles/printProfile';

/** A part of the form. */
export interface PartProps {
  profile: PrintProfile;
  /** Puts whole fields in place of those of the profile. */
  change(changed: Partial<PrintProfile>): void;
}

export interface AskingPartProps extends PartProps {
  /** For what asks the core: says under the form why it fails. */
  attempt(action: () => unknown): Promise<void>;
}
