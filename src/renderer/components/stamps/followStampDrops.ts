import type { AppWindow } from '../../window/appWindow';
import { followPageDrops } from '../kit/pageLayers/pageDrops';

/** The type of what is dragged: the id of a stamp. */
export const STAMP_DRAG = 'application/x-ostrel-stamp';

export const followStampDrops = (app: AppWindow) =>
  followPageDrops(
    STAMP_DRAG,
    (id, drop) => void import('./insertStamp').then(({ insertStamp }) => insertStamp(app, id, drop)),
  );
