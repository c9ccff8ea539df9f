import type { PrintSettings } from '../../../bridge/printWindow';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';

interface ProfileFormProps {
  value: PrintProfile;
  /** Gets the whole profile after each change. */
  onChange(profile: PrintProfile): void;
  settings: PrintSettings;
}

/** Edits what a profile does to a print. */
export function ProfileForm({ value }: ProfileFormProps) {
  return <p>{value.name}</p>;
}
