import { printJobs } from '../calls/printing/queue';
import type { Command } from '../command';

const run: Command = ({ option }) => printJobs(option('--imprimante'));
export default run;
