// What the panel of tags knows and does.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  type ContentStyle,
  type ContentStyles,
  type Likeness,
  similarTags,
} from '../../../../core/accessibility/tags/similarTags';
import {
  nodeContent,
  nodePages,
  type TagEdit,
  type TagEditResult,
  type TagFindings,
  type TagNode,
  type TagPath,
  type TagSearch,
} from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { shownTag, tagsVersion } from '../../../state/tags';
import { chooseTool, toolSettings } from '../../../state/tools';
import { showRect } from '../../../state/viewer/showRect';
import { goTo, viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { selectedOnPages } from '../../textSelection/selectedPages';
import { editTags } from './editTags';
import { createPagePlaces, textUnder } from './pagePlaces';
import { keyOf, tagOf } from './tagLines';
import { readTags, type TagReading } from './tagReading';
import { NOTHING_FOUND } from './tagWords';

/** Several changes of the document are followed by one reading. */
const PAUSE_MS = 600;

const NO_TAG = { pageId: '', rects: [] };

export function useTags() {
  const app = useAppWindow();
  const version = useSlice(tagsVersion);
  const pageIndex = useSlice(viewPosition, ({ current }) => current);
  const [placesOf] = useState(() => createPagePlaces(app));
  const [reading, setReading] = useState<TagReading | null>(null);
  const [work, setWork] = useState<'reading' | 'changing' | 'searching' | null>('reading');
  const [message, setMessage] = useState('');
  const [selectedKey, setSelectedKey] = useState<string>();
  const [cutKey, setCutKey] = useState<string>();
  /** Of the tags that are chosen besides. */
  const [marked, setMarked] = useState<ReadonlySet<string>>(new Set());
  const [similar, setSimilar] = useState<{ paths: readonly TagPath[]; at: number } | null>(null);
  const [like, setLike] = useState({ likeness: 'intermediate' as Likeness, font: false, attributes: false });
  const [found, setFound] = useState<TagFindings | null>(null);
  const styles = useRef<{ of: TagReading; known: ContentStyles }>(null);
  /** What was last asked for: only that counts. */
  const present = useRef({ reading: new AbortController(), revision: {} as object, showing: 0 });

  const kids = reading?.tree.kids;
  const selected = tagOf(kids, selectedKey);
  const cut = tagOf(kids, cutKey);

  function clearHighlight() {
    present.current.showing++;
    app.set(shownTag, NO_TAG);
  }

  async function read() {
    present.current.reading.abort();
    const own = new AbortController();
    const { signal } = own;
    Object.assign(present.current, { reading: own, revision: app.get(documentState).revision });
    setWork('reading');
    try {
      const now = await readTags(app, signal);
      if (!signal.aborted) setReading(now);
    } catch (error) {
      if (signal.aborted) return;
      setReading(null);
      setMessage(t('Lecture des balises impossible : {x}', { x: reasonOf(error) }));
    }
    if (!signal.aborted) setWork(null);
  }

  const start = useEffectEvent(() => void read());
  const follow = useEffectEvent(() => {
    if (present.current.revision === app.get(documentState).revision || work === 'changing') return;
    setMarked(new Set());
    setFound(null);
    setMessage('');
    void read();
  });
  const end = useEffectEvent(() => {
    present.current.reading.abort();
    clearHighlight();
  });
  useEffect(() => {
    start();
    return () => end();
  }, []);
  const first = useRef(version);
  useEffect(() => {
    if (first.current === version) return;
    const timer = setTimeout(() => follow(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [version]);

  /** Shows the content of a tag on the page in view, and tells of it. */
  async function show(node: TagNode, index = pageIndex) {
    clearHighlight();
    const own = present.current.showing;
    const content = nodeContent(node);
    const wanted = new Set(content.flatMap(({ page, mcid }) => (page === index ? mcid : [])));
    if (!content.length) return setMessage(t('Balise sans texte (image, lien ou balise vide).'));
    if (!wanted.size) {
      const pages = [...nodePages(node)].map(page => page + 1).join(', ');
      return setMessage(t('Contenu sur d’autres pages ({pages}).', { pages }));
    }
    const page = app.get(documentState).pages[index];
    let trouble = '';
    const places = page
      ? await placesOf(page).catch(error => {
          trouble = textFailure(reasonOf(error));
          return [];
        })
      : [];
    if (own !== present.current.showing) return;
    if (trouble) return setMessage(trouble);
    const shown = places.filter(({ mcid }) => wanted.has(mcid));
    if (page) app.set(shownTag, { pageId: page.id, rects: shown.map(({ rect }) => rect) });
    if (shown[0]) showRect(app, index, shown[0].rect);
    const count = new Set(shown.map(({ mcid }) => mcid)).size;
    setMessage(
      count
        ? t('{found} contenu(s) surligné(s) dans la page.', { found: count })
        : t(
            'Contenu non trouvé dans la page affichée (enregistrez ou modifiez une balise pour que l’affichage suive).',
          ),
    );
  }

  function choose(key: string) {
    setMarked(new Set());
    setSelectedKey(key);
    const node = tagOf(kids, key);
    if (node) void show(node);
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
    const index = pages.has(pageIndex) ? pageIndex : Math.min(...pages);
    if (!Number.isFinite(index)) return;
    if (index !== pageIndex) goTo(app, index);
    void show(node, index);
  }

  /** `tell` gives the sentence for what was done. */
  async function edit(label: string, change: TagEdit, tell?: (result: TagEditResult) => string) {
    if (!reading || work) return;
    present.current.reading.abort();
    setWork('changing');
    const changed = await editTags(app, label, change, reading);
    setWork(null);
    if (!changed) {
      if (app.get(documentState).revision !== reading.revision) await read();
      return;
    }
    const { result } = changed;
    present.current.revision = changed.reading.revision;
    setReading(changed.reading);
    clearHighlight();
    setSelectedKey(result.path && keyOf(result.path));
    setSimilar(null);
    setMarked(new Set());
    setFound(null);
    setMessage(tell?.(result) ?? '');
  }

  async function stylesNow() {
    if (!reading) return new Map();
    if (styles.current?.of !== reading) {
      const entries = (await app.doc.askTags({ kind: 'styles' })) as [string, ContentStyle][];
      styles.current = { of: reading, known: new Map(entries) };
    }
    return styles.current.known;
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
      if (!kids || !selected) return;
      const { likeness, font, attributes } = like;
      const filter = font || attributes ? { styles: await stylesNow(), font, attributes } : undefined;
      const paths = similarTags(kids, selected.path, likeness, filter);
      setSimilar({ paths, at: 0 });
      setMessage(t('{n} balise(s) semblable(s), celle-ci comprise.', { n: paths.length }));
    }, textFailure);

  const search = (what: TagSearch, inDocument: boolean) =>
    look(
      async () => {
        clearHighlight();
        setSelectedKey(undefined);
        setFound(null);
        const page = inDocument ? undefined : app.get(documentState).pages[pageIndex];
        const [{ found, count: n }] = (await app.doc.askTags({ kind: 'search', what }, page)) as [TagFindings];
        // A page that is read alone is the first.
        setFound({ found: page ? found.map(({ text }) => ({ page: pageIndex, text })) : found, count: n });
        const where = page ? t('sur la page {n}', { n: pageIndex + 1 }) : t('dans le document');
        setMessage(n ? t('{n} trouvé(s) {where}.', { n, where }) : NOTHING_FOUND[what]);
      },
      x => t('Recherche impossible : {x}', { x }),
    );

  async function tagSelection(role: string) {
    const page = app.get(documentState).pages[pageIndex];
    const lines = selectedOnPages().flatMap(selected => (selected.page.id === page?.id ? selected.rects : []));
    if (!['select', 'selectText'].includes(app.get(toolSettings).tool)) chooseTool(app, 'select');
    let shown: ReadonlyMap<number, string> | undefined;
    await look(async () => {
      shown = page && lines.length ? textUnder(await placesOf(page), lines) : new Map();
      if (!shown.size) setMessage(t('Sélectionnez d’abord du texte balisé dans la page (outil Sélectionner).'));
    }, textFailure);
    if (!shown?.size) return;
    const parent = selected && (selected.standard === 'Document' ? selected.path : selected.path.slice(0, -1));
    const change = { kind: 'content', page: pageIndex, shown, role, ...(parent && { parent }) } as const;
    await edit(t('baliser la sélection'), change, () =>
      t('La balise est la dernière de celle qui la contient : coupez-la, puis collez-la à sa place de lecture.'),
    );
  }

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
    read,
    choose,
    mark,
    goToContent,
    edit,
    findSimilar,
    search,
    tagSelection,
    forgetFound: () => setFound(null),

    clear() {
      clearHighlight();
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
      if (!similar) return;
      const at = (similar.at + 1) % similar.paths.length;
      setSimilar({ ...similar, at });
      choose(keyOf(similar.paths[at] ?? []));
    },
  };
}

export type Tags = ReturnType<typeof useTags>;

const textFailure = (x: string) => t('Lecture du texte impossible : {x}', { x });

const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
