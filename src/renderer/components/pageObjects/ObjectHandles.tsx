import { t } from '../../i18n';
import type { PlacedObject } from './placedObject';

/** Over all frames, for the one object that is selected. */
export const ObjectHandles = ({ object: { key }, box }: PlacedObject) => (
  <div className="page-object-handles" data-key={key} style={box}>
    <div className="rotate-handle" data-handle="rotate" title={t('Faire pivoter (Maj : par pas de 15°)')} />
    <div className="resize-handle" data-handle="resize" title={t('Agrandir ou réduire')} />
  </div>
);
