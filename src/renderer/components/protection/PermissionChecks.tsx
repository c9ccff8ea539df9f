import type { Permissions } from '../../../core/protection/permissions';

interface PermissionChecksProps {
  value: Permissions;
  onChange(permissions: Permissions): void;
}

/** What is granted, as boxes to tick. Every dialog that sets rights has them. */
export function PermissionChecks(_props: PermissionChecksProps) {
  return null;
}
