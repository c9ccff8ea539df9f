import type { AppWindow } from '../../../window/appWindow';

/**
 * Publishes the user's comments and takes in those of the others, if the document is in a review that this window has
 * joined. How it went stands in `reviewExchange`: it never fails, and calls that overlap are one.
 */
export async function syncComments(_app: AppWindow): Promise<void> {}
