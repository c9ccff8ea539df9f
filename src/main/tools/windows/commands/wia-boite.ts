import { automate } from '../calls/automation';
import { letNextToFront } from '../calls/front';
import type { Command } from '../command';
import { scanByDialog } from '../scanners/scan';

const run: Command = ({ option }) => {
  letNextToFront();
  return automate(create => scanByDialog(create, option('--sortie')));
};
export default run;
