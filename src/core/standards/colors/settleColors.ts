import type { Inspection } from '../inspection/inspection';
import type { Standard } from '../standard';

export async function settleColors(_seen: Inspection, _standard: Standard) {}
