/*
 * Draws a focusable frame over the page for each placed object. The list flattens each object, its
 * edit and its box into props, and the inner component makes the label, classes and position from
 * them. The frames have no handlers of their own: events bubble to the surface around them, and
 * data-key carries the object's key.
 */
import { memo, useMemo } from 'react';
import type { PageRef } from '../../../core/document/pageRef';
import { isChanged } from '../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../core/pageObjects/pageObject';
import type { Box } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { classes } from '../kit/classes';
import type { PlacedObject } from './placedObject';

interface FramesProps {
  placed: readonly PlacedObject[];
  isChosen: ReadonlySet<string>;
  groups: PageRef['objectGroups'];
}

/** A plan has thousands: each is drawn again only when it changes. */
export const ObjectFrames = memo(function ObjectFrames({ placed, isChosen, groups }: FramesProps) {
  // Without groups this is an empty set. Groups [a, b] and [c, d] become one set of four keys,
  // since a frame shows that it is grouped, not with which others.
  const isGrouped = useMemo(() => new Set(groups?.flat()), [groups]);
  // The box is spread into plain numbers so that memo compares them by value: a new box object
  // with the same four numbers doesn't draw the frame again. Deleted comes before changed, so a
  // moved and then deleted object shows as deleted.
  return placed.map(({ object, edit, box }) => (
    <ObjectFrame
      key={object.key}
      object={object}
      {...box}
      isChosen={isChosen.has(object.key)}
      isGrouped={isGrouped.has(object.key)}
      state={edit.deleted ? 'deleted' : isChanged(edit) ? 'changed' : undefined}
    />
  ));
});

interface FrameProps extends Box {
  object: PageObject;
  isChosen: boolean;
  isGrouped: boolean;
  state: 'deleted' | 'changed' | undefined;
}

const ObjectFrame = memo(function ObjectFrame({ object, isChosen, isGrouped, state, ...box }: FrameProps) {
  const label =
    state === 'deleted'
      ? t('Image supprimée : double-clic pour la rétablir')
      : object.clipped
        ? t(
            'Image (découpée par un cadre : déplacée, elle reste découpée par ce cadre). Glisser pour déplacer, Suppr pour supprimer.',
          )
        : t(
            'Image : glisser pour déplacer, poignée pour agrandir ou réduire, flèches pour ajuster, Suppr pour supprimer ; Ctrl + clic : sélectionner plusieurs objets.',
          );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a button would keep the drag to itself
    <div
      className={classes('page-object', isChosen && 'chosen', isGrouped && 'grouped', state)}
      role="button"
      tabIndex={0}
      aria-pressed={isChosen}
      aria-label={label}
      title={label}
      data-key={object.key}
      style={box}
    />
  );
});
