import { automate } from '../calls/automation';
import type { Command } from '../command';
import { scanByDialog } from '../scanners/scan';

const run: Command = ({ option }) => automate(create => scanByDialog(create, option('--sortie')));
export default run;
