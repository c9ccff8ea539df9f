/** The journeys drive the built program: it must be that of the present sources. */
export { build as setup } from '../scripts/prepare.mjs';
