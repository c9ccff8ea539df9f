import { automate } from '../calls/automation';
import type { Command } from '../command';
import { toLegacy } from '../office/toLegacy';
import { watchOffice } from '../office/watchOffice';

const run: Command = async ({ option }) => {
  await automate(create =>
    toLegacy(option('--type'), option('--entree'), option('--sortie'), { create, watch: watchOffice }),
  );
  return {};
};
export default run;
