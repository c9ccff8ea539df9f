// A field or a text box that lies partly under a zone goes with all that it says, which its cover wouldn't show.
import type { Annotation } from '../../../core/comments/annotation';
import { commentsLeft } from '../../../core/comments/commentsLeft';
import { annotationBounds } from '../../../core/comments/shape/bounds';
import type { PageRef } from '../../../core/document/pageRef';
import { answerAt, isEmptyAnswer } from '../../../core/forms/formValue';
import { type FormWidget, isUnseen, namesShown } from '../../../core/forms/formWidget';
import { type Rect, shareInside } from '../../../core/geometry/geometry';
import { fieldsUnder } from '../../../core/redaction/fieldsUnder';
import { zonesOf } from '../../../core/redaction/zones';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { documentState, sourceLookup } from '../document/document';
import { formWidgets } from '../forms/formWidgets';

/** Of a box: what is covered so far has no words beside the zone. */
const MOST_COVERED = 0.9;

interface GoingWhole {
  fields: readonly FormWidget[];
  texts: readonly Annotation[];
}

export function goingWhole({ get }: Pick<AppWindow, 'get'>, page: PageRef, zone: Rect): GoingWhole {
  const view = sizeIn(get(sourceLookup)(page.sourceId), page)?.view;
  const { formValues } = get(documentState).extras;
  const isBeside = (rect: Rect) => shareInside(rect, zone) < MOST_COVERED;
  const fields = (view ? (get(formWidgets)(page) ?? []) : []).filter(widget => {
    const value = answerAt(formValues, widget.name) ?? widget.value;
    return (
      !isEmptyAnswer(value) &&
      !isUnseen(widget) &&
      isBeside(widget.rect) &&
      fieldsUnder([widget], [zone], view as Rect).length > 0
    );
  });
  const texts = page.annotations.filter(comment => comment.kind === 'freetext' && isBeside(annotationBounds(comment)));
  const left = new Set(texts.length ? commentsLeft({ ...page, redactions: [zone] }) : []);
  return { fields, texts: texts.filter(comment => !left.has(comment)) };
}

/** What a user is told of that before he loses it; empty where all that goes is covered. */
export function aboutGoingWhole(app: Pick<AppWindow, 'get'>, marked: readonly (readonly [PageRef, Rect])[]): string {
  const going = marked.map(([page, zone]) => goingWhole(app, page, zone));
  const fields = [...new Set(going.flatMap(({ fields }) => fields))];
  const { size: count } = new Set(going.flatMap(({ texts }) => texts));
  return [
    fields.length &&
      t(
        '{count|Un champ partira avec toute sa réponse|Des champs partiront avec toutes leurs réponses}, même hors de la zone : {names}.',
        { count: fields.length, names: namesShown(fields) },
      ),
    count &&
      t(
        '{count|Une zone de texte partira avec tout son texte|Des zones de texte partiront avec tout leur texte}, même hors de la zone à caviarder.',
        { count },
      ),
  ]
    .filter(Boolean)
    .join(' ');
}

/** Of all that is marked. */
export const aboutMarkedWhole = (app: Pick<AppWindow, 'get'>) =>
  aboutGoingWhole(
    app,
    app
      .get(documentState)
      .pages.flatMap(page => zonesOf(page).flatMap(zone => (zone.onlyComments ? [] : [[page, zone.rect] as const]))),
  );
