import type { Feature } from '../../window/feature';
import { ZonePickLayer } from './ZonePickLayer';

export const zonesFeature: Feature = { layers: { zonePick: ZonePickLayer } };
