// What the panel of named destinations shows, and what can be done to them.
import { useMemo, useState } from 'react';
import { viewAt } from '../../../core/document/bookmarks';
import {
  type PlacedDestination,
  sortDestinations,
  uniqueDestName,
  validDestName,
} from '../../../core/links/namedDestinations';
import { renameDestination } from '../../../core/links/renameTarget';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { pageNumbers, useDestinations } from '../../state/document/sourceLists';
import { type DestinationOrder, loadDestinationOrder, saveDestinationOrder } from '../../state/links';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { bookmarkSpot, selectedText } from './newBookmarks';

const changeDestinations = (app: AppWindow, destinations: readonly PlacedDestination[]) =>
  app.doc.updateExtras(extras => ({ ...extras, destinations }));

export function useDestinationList() {
  const app = useAppWindow();
  const list = useDestinations();
  const numbers = useSlice(pageNumbers);
  const isFollowing = useSlice(documentState, state => state.following);
  const editable = !useSlice(authorRights).modificationDenied && !isFollowing && !!list;
  const [order, setOrder] = useState(loadDestinationOrder);
  const [selectedName, select] = useState<string>();
  const [renamed, setRenamed] = useState<string>();
  const [trouble, setTrouble] = useState('');
  const sorted = useMemo(() => list && sortDestinations(list, order, id => numbers.get(id)), [list, order, numbers]);
  const selected = list?.find(({ name }) => name === selectedName);

  return {
    sorted,
    editable,
    selected,
    renamed,
    trouble,
    order,
    select,
    pageNumberOf: (pageId: string) => numbers.get(pageId),

    sort(order: DestinationOrder) {
      setOrder(order);
      saveDestinationOrder(order);
    },

    /** At the place shown, or on the page of the selected text and named after it; another name can be typed at once. */
    add() {
      const spot = bookmarkSpot(app);
      if (!spot || !editable) return;
      const { text, pageId = spot.pageId } = selectedText(80);
      const names = list.map(({ name }) => name);
      const name = uniqueDestName(text || `Page ${numbers.get(pageId)}`, names);
      const view = pageId === spot.pageId ? viewAt(spot.point) : undefined;
      changeDestinations(app, [...list, compact({ name, pageId, view })]);
      select(name);
      setRenamed(name);
      setTrouble('');
    },

    startRenaming: () => editable && setRenamed(selected?.name),
    endRenaming(destination: PlacedDestination, next = destination.name) {
      setRenamed(undefined);
      if (!list || next === destination.name) return;
      if (!validDestName(next))
        return setTrouble(t('Nom refusé : il ne peut être vide ni commencer ou finir par une espace.'));
      if (list.some(({ name }) => name === next))
        return setTrouble(t('Le nom « {next} » est déjà pris : chaque destination a un nom unique.', { next }));
      setTrouble('');
      app.doc.updateBoth(document => renameDestination(document, list, destination, next));
      select(next);
    },

    remove() {
      if (!selected || !editable) return;
      changeDestinations(
        app,
        list.filter(destination => destination !== selected),
      );
      select(undefined);
    },
  };
}

export type DestinationList = ReturnType<typeof useDestinationList>;
