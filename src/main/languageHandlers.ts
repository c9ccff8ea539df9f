import type { applicationMembers } from '../bridge/application';
import { setMainLanguage } from './i18n';
import { installLanguage } from './installLanguage';
import type { PageHandlers } from './shell/serve';

export const languageHandlers: PageHandlers<typeof applicationMembers> = {
  setLanguage: (_caller, code) => setMainLanguage(code),
  installLanguage,
};
