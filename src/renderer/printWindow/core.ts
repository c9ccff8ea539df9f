import { pageSide } from '../../bridge/pageSide';
import { printWindowMembers } from '../../bridge/printWindow';
import { line } from '../desktop';

/** What this page asks of the core, beside `desktop`. */
export const core = pageSide(printWindowMembers, line);
