import type { CertificationLevel } from './request';

/** How a user signs a certain kind of document. It holds neither a file nor a password. */
export interface SignaturePlan {
  id: string;
  name: string;
  description: string;
  /** Where the certificate comes from: the system with its cards, or a file that is chosen when signing. */
  source: 'windows' | 'file';
  thumbprint?: string;
  reason: string;
  location: string;
  contact: string;
  visible: boolean;
  lookId?: string;
  /** Of a handwritten signature. */
  imageId?: string;
  certify: 0 | CertificationLevel;
  /** Of what is seen, in points. */
  width: number;
  height: number;
}
