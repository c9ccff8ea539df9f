import type { Command } from '../command';
import { toLegacy } from '../office/toLegacy';
import { withOffice } from '../office/watchOffice';

const run: Command = async ({ option }) => {
  const kind = option('--type') === 'doc' ? 'word' : 'excel';
  await withOffice(kind, office => toLegacy(kind, option('--entree'), option('--sortie'), office));
  return {};
};
export default run;
