import { removeJobs } from '../calls/printing/queue';
import type { Command } from '../command';

const run: Command = ({ option }) => {
  removeJobs(option('--imprimante'), option('--ids').split(',').map(Number));
  return {};
};
export default run;
