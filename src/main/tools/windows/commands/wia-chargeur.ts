import { automate } from '../calls/automation';
import type { Command } from '../command';
import { scanFeeder } from '../scanners/scan';

const run: Command = ({ option, write }) =>
  automate(create => scanFeeder(option('--nom'), { create, folder: option('--dossier'), tell: () => write('@page') }));
export default run;
