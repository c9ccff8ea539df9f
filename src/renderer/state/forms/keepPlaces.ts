import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { type FieldPlace, formFilling, type TypedAnswer } from './formFilling';
import { formWidgets } from './formWidgets';

/** A field keeps what is being done with it when others come before it, go, or are put in another order. */
export function keepPlaces(app: AppWindow) {
  const present = () => ({ widgetsOf: app.get(formWidgets), pages: app.get(documentState).pages });
  let before = present();

  function keep() {
    const [then, now] = [before, present()];
    if (then.widgetsOf === now.widgetsOf && then.pages === now.pages) return;
    before = now;
    const { focused, sought, typed, refused, told } = app.get(formFilling);
    if (!(focused ?? sought ?? typed) && !refused.length) return;

    /** The new place of a field; nothing for one that has gone. */
    function follow<Place extends FieldPlace>(place: Place): Place | null {
      const [page, pageBefore] = [now, then].map(({ pages }) => pages.find(({ id }) => id === place.pageId));
      // A file that was opened again has the same fields under other ids.
      if (!page || page.sourceId !== pageBefore?.sourceId) return place;
      const [widgets, widgetsBefore] = [now.widgetsOf(page), then.widgetsOf(pageBefore)];
      const id = widgetsBefore?.[place.at]?.id;
      if (!widgets || widgets === widgetsBefore || id === undefined) return place;
      const at = widgets.findIndex(widget => widget.id === id);
      if (at < 0) return null;
      const { widget } = place as Partial<TypedAnswer>;
      return at === place.at && (!widget || widget === widgets[at])
        ? place
        : { ...place, at, ...(widget && { widget: widgets[at] }) };
    }
    const kept = refused.map(follow);
    app.set(formFilling, {
      focused: focused && follow(focused),
      sought: sought && follow(sought),
      typed: typed && follow(typed),
      refused: kept.every((place, at) => place === refused[at]) ? refused : kept.filter(place => place !== null),
      told: told && follow(told),
    });
  }
  return app.subscribe(keep);
}
