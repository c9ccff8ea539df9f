import type { Command } from '../command';
import { toLegacy } from '../office/toLegacy';
import { withOffice } from '../office/watchOffice';

const run: Command = async ({ option, write }) => {
  const kind = option('--type') === 'doc' ? 'word' : 'excel';
  const [input, output] = [option('--entree'), option('--sortie')];
  await withOffice(
    kind,
    () => write('@pret'),
    office => toLegacy(kind, input, output, office),
  );
  return {};
};
export default run;
