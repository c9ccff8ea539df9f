import { automate } from '../calls/automation';
import type { Command } from '../command';
import { scannersOf } from '../scanners/scanners';

const run: Command = () => automate(create => scannersOf(create).map(({ name }) => name));
export default run;
