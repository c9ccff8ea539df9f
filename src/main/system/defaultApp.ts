import type { workstationMembers } from '../../bridge/workstation';
import { isRecord } from '../../shared/json';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { RunTool } from '../tools/runTool';
import type { ToolAnswer } from '../tools/toolAnswer';
import { openWithSystem } from './openWithSystem';

const TIMEOUT = 15_000;
const SETTINGS = 'ms-settings:defaultapps';
/** Under which the installer declares the program to Windows. */
const REGISTERED_NAME = 'OstrelPDF';
/** How the settings are told for whom it did. */
const SCOPES = new Map<unknown, string>([
  ['user', 'registeredAppUser'],
  ['machine', 'registeredAppMachine'],
]);

/** Whether the program opens PDF files, which the helper program asks of the system. */
export function createDefaultAppHandlers(
  runTool: RunTool,
  open: typeof openWithSystem = openWithSystem,
): PageHandlers<typeof workstationMembers> {
  const readPdfHandler = async () =>
    handlerFacts(await runTool('logiciel-pdf', ['--exe', process.execPath], { timeout: TIMEOUT, givesWay: true }));

  return {
    isDefaultPdfApp: () =>
      readPdfHandler().then(
        ({ found, isDefault }) => (found ? isDefault : null),
        () => null, // it can't be known
      ),
    async openDefaultAppsSettings() {
      const handler = await readPdfHandler().catch(() => undefined);
      const scope = SCOPES.get(handler?.scope);
      await open(scope ? `${SETTINGS}?${scope}=${REGISTERED_NAME}` : SETTINGS, SETTINGS);
    },
  };
}

function handlerFacts({ code, data }: ToolAnswer) {
  const { found, isDefault, scope } = isRecord(data) ? data : {};
  if (code !== 0 || typeof found !== 'boolean' || typeof isDefault !== 'boolean') {
    throw new Error(t('Application par défaut illisible.'));
  }
  return { found, isDefault, scope };
}
