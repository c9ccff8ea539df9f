// What the panel of tags knows and does.
import { useEffect, useEffectEvent, useState } from 'react';
import {
  nodePages,
  type TagEdit,
  type TagEditResult,
  type TagNode,
  type TagSearch,
} from '../../../../core/accessibility/tags/tagTree';
import { reasonOf } from '../../../../shared/reasonOf';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { chooseTool, toolSettings } from '../../../state/tools';
import { goTo, viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { selectedOnPages } from '../../textSelection/selectedPages';
import { createContentMarks } from './contentMarks';
import { editTags } from './editTags';
import { textUnder } from './pagePlaces';
import { keyOf, tagOf } from './tagLines';
import { textFailure } from './tagWords';
import { useTagReading } from './useTagReading';
import { useTagSearches } from './useTagSearches';

export function useTags() {
  const app = useAppWindow();
  const pageIndex = useSlice(viewPosition, ({ current }) => current);
  const [message, setMessage] = useState('');
  const [selectedKey, setSelectedKey] = useState<string>();
  const [cutKey, setCutKey] = useState<string>();
  /** Of the tags that are chosen besides. */
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  const [marks] = useState(() => createContentMarks(app, setMessage));
  const { reading, work, setWork, ...tagReading } = useTagReading({ onChange: forgetAnswers, tell: setMessage });
  const searches = useTagSearches(reading, setMessage);

  const kids = reading?.tree.kids;
  const selected = tagOf(kids, selectedKey);
  const cut = tagOf(kids, cutKey);

  const end = useEffectEvent(marks.clear);
  useEffect(() => () => end(), []);

  /** They were about other tags than the document has now. */
  function forgetAnswers() {
    setMarked(new Set());
    searches.forgetFound();
    setMessage('');
  }

  function select(key: string) {
    setMarked(new Set());
    setSelectedKey(key);
    return tagOf(kids, key);
  }

  function choose(key: string) {
    const node = select(key);
    if (node) void marks.show(node, pageIndex);
  }

  function mark(key: string) {
    if (!selected || key === selectedKey) return choose(key);
    const now = new Set(marked);
    if (!now.delete(key)) now.add(key);
    setMarked(now);
    const n = now.size;
    setMessage(n ? t('{n} balise(s) choisie(s) en plus : Fusionner les réunit dans la première.', { n }) : '');
  }

  function goToContent(node: TagNode) {
    const pages = nodePages(node);
    const index = pages.has(pageIndex) || !pages.size ? pageIndex : Math.min(...pages);
    if (index !== pageIndex) goTo(app, index);
    void marks.show(node, index);
  }

  /** `tell` gives the sentence for what was done. */
  async function edit(label: string, change: TagEdit, tell?: (result: TagEditResult) => string) {
    if (!reading || work) return;
    tagReading.stop();
    setWork('changing');
    const changed = await editTags(app, label, change, reading);
    setWork(null);
    if (!changed) {
      if (app.get(documentState).revision !== reading.revision) await tagReading.read();
      return;
    }
    const { result } = changed;
    tagReading.take(changed.reading);
    marks.clear();
    setSelectedKey(result.path && keyOf(result.path));
    searches.forgetSimilar();
    forgetAnswers();
    if (tell) setMessage(tell(result));
  }

  /** `tellFailure` makes a sentence of its reason. */
  async function look(action: () => Promise<void>, tellFailure: (x: string) => string) {
    if (work) return;
    setWork('searching');
    await action().catch(error => setMessage(tellFailure(reasonOf(error))));
    setWork(null);
  }

  const findSimilar = () =>
    look(async () => {
      if (selected) await searches.findSimilar(selected);
    }, textFailure);

  const search = (what: TagSearch, inDocument: boolean) =>
    look(
      async () => {
        marks.clear();
        setSelectedKey(undefined);
        await searches.search(what, inDocument, pageIndex);
      },
      x => t('Recherche impossible : {x}', { x }),
    );

  async function tagSelection(role: string) {
    const page = app.get(documentState).pages[pageIndex];
    const lines = selectedOnPages().flatMap(selected => (selected.page.id === page?.id ? selected.rects : []));
    if (!['select', 'selectText'].includes(app.get(toolSettings).tool)) chooseTool(app, 'select');
    let shown: ReadonlyMap<number, string> | undefined;
    await look(async () => {
      shown = page && lines.length ? textUnder(await marks.placesOf(page), lines) : new Map();
      if (!shown.size) setMessage(t('Sélectionnez d’abord du texte balisé dans la page (outil Sélectionner).'));
    }, textFailure);
    if (!shown?.size) return;
    const parent = selected && (selected.standard === 'Document' ? selected.path : selected.path.slice(0, -1));
    const change = { kind: 'content', page: pageIndex, shown, role, ...(parent && { parent }) } as const;
    await edit(t('baliser la sélection'), change, () =>
      t('La balise est la dernière de celle qui la contient : coupez-la, puis collez-la à sa place de lecture.'),
    );
  }

  const { similar, like, setLike, found, forgetFound } = searches;
  return {
    pageIndex,
    reading,
    kids,
    isBusy: !!work,
    status: work === 'reading' ? t('Lecture…') : work ? t('Modification des balises…') : message,
    selected,
    selectedKey: selected && selectedKey,
    cutKey: cut && cutKey,
    marked,
    similar,
    like,
    setLike,
    found,
    forgetFound,
    read: tagReading.read,
    choose,
    mark,
    goToContent,
    edit,
    findSimilar,
    search,
    tagSelection,

    clear() {
      marks.clear();
      setSelectedKey(undefined);
      setMarked(new Set());
      setMessage('');
    },

    cut() {
      setCutKey(selectedKey);
      setMessage(t('Balise coupée : choisissez où la coller.'));
    },

    async paste(inside: boolean) {
      if (!selected || !cut) return;
      const rank = selected.path.at(-1) ?? 0;
      const place = inside ? { toParent: selected.path } : { toParent: selected.path.slice(0, -1), at: rank + 1 };
      await edit(t('coller la balise'), { kind: 'move', from: cut.path, ...place });
      setCutKey(undefined);
    },

    nextSimilar() {
      const next = searches.nextSimilar();
      const node = next && select(keyOf(next));
      if (node) goToContent(node);
    },
  };
}

export type Tags = ReturnType<typeof useTags>;
