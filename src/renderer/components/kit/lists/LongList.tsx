import {
  type ComponentProps,
  Fragment,
  type ReactNode,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { clamp } from '../../../../shared/clamp';

/** How far beyond the view rows are in the page. */
const NEAR_PX = 600;

/** Further rows come once one has scrolled so far, and not with each frame. */
const STEP_PX = 300;

export interface LongRow {
  key: string;
  /** In pixels, as long as it has not been drawn. */
  likelyHeight: number;
}

interface LongListProps<Row> extends Omit<ComponentProps<'div'>, 'children' | 'ref'> {
  rows: readonly Row[];
  /** Another selected row comes into view. */
  selectedKey: string | undefined;
  /** When it is another, the list begins at its top again. */
  arrangement: unknown;
  children(row: Row): ReactNode;
}

/**
 * Thousands of rows of any height: only those near the view are in the page, and gaps stand for the others. When rows
 * come or go, what one is looking at stays where it is.
 */
export function LongList<Row extends LongRow>({
  rows,
  selectedKey,
  arrangement,
  children,
  ...rest
}: LongListProps<Row>) {
  const list = useRef<HTMLDivElement>(null);
  /** Heights that are not as was likely, and where all rows begin: worked out anew when either changes. */
  const [heights] = useState(() => new Map<string, number>());
  const [known] = useState(() => ({ rows: [] as readonly Row[], tops: [0] }));
  const [near, setNear] = useState({ first: '', count: 0, focused: '' });
  /** A row in view, and how far below the upper edge of the list. */
  const anchor = useRef({ key: '', top: 0 });
  const isHeld = useRef(false);

  const indexes = useMemo(() => new Map(rows.map(({ key }, index) => [key, index])), [rows]);
  const topsNow = () => {
    if (known.rows === rows) return known.tops;
    let top = 0;
    const tops = [top];
    for (const { key, likelyHeight } of rows) {
      top += heights.get(key) ?? likelyHeight;
      tops.push(top);
    }
    Object.assign(known, { rows, tops });
    return tops;
  };
  function noteHeight({ dataset: { row: key = '' }, offsetHeight }: HTMLElement) {
    if (offsetHeight === (heights.get(key) ?? rows[indexes.get(key) ?? -1]?.likelyHeight)) return;
    heights.set(key, offsetHeight);
    known.rows = [];
  }
  const drawnRows = () => [...(list.current?.querySelectorAll<HTMLElement>(':scope > [data-row]') ?? [])];
  const drawnRow = (key: string | undefined) => drawnRows().find(({ dataset }) => dataset.row === key);

  /** Brings the rows near the view into the page. Answers whether others are missing there. */
  function follow() {
    if (!list.current) return false;
    const drawn = drawnRows();
    drawn.forEach(noteHeight);
    const { scrollTop, clientHeight } = list.current;
    const tops = topsNow();
    const indexAt = (y: number) =>
      clamp(
        tops.findLastIndex(top => top <= y),
        0,
        Math.max(rows.length - 1, 0),
      );
    const first = indexAt(Math.floor((scrollTop - NEAR_PX) / STEP_PX) * STEP_PX);
    const last = indexAt(Math.ceil((scrollTop + clientHeight + NEAR_PX) / STEP_PX) * STEP_PX);
    const next = {
      first: rows[first]?.key ?? '',
      count: last - first + 1,
      // What is typed in a row goes on when it is scrolled out of view.
      focused: drawn.find(row => row.contains(document.activeElement))?.dataset.row ?? '',
    };
    const isNew = JSON.stringify(next) !== JSON.stringify(near);
    if (isNew) setNear(next);
    return isNew;
  }

  /** Remembers what is in view: best the selected row. A list at its top stays there, as the browser does it. */
  function noteView() {
    const { scrollTop = 0, clientHeight = 0 } = list.current ?? {};
    const seen = drawnRows().filter(
      ({ offsetTop, offsetHeight }) => offsetTop + offsetHeight > scrollTop && offsetTop < scrollTop + clientHeight,
    );
    const row = seen.find(({ dataset }) => dataset.row === selectedKey) ?? (scrollTop ? seen[0] : undefined);
    anchor.current = { key: row?.dataset.row ?? '', top: (row?.offsetTop ?? 0) - scrollTop };
  }

  function holdView() {
    const row = drawnRow(anchor.current.key);
    if (row && list.current) list.current.scrollTop = row.offsetTop - anchor.current.top;
  }

  function scroll() {
    follow();
    noteView();
  }

  const takeRows = useEffectEvent(() => {
    holdView();
    isHeld.current = follow();
  });
  const takeNearRows = useEffectEvent(() => {
    // New rows above the view may be higher than was likely. While one scrolls, the browser minds that.
    if (isHeld.current) holdView();
    isHeld.current = false;
    noteView();
  });
  const goToTop = useEffectEvent(() => {
    list.current?.scrollTo(0, 0);
    scroll();
  });
  const showSelected = useEffectEvent(() => {
    drawnRow(selectedKey)?.scrollIntoView({ block: 'nearest' });
    scroll();
  });
  const followSize = useEffectEvent(scroll);

  // biome-ignore lint/correctness/useExhaustiveDependencies: when others are in the page
  useLayoutEffect(() => takeNearRows(), [near]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for other rows
  useLayoutEffect(() => takeRows(), [rows]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another arrangement
  useLayoutEffect(() => goToTop(), [arrangement]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another selected row
  useLayoutEffect(() => showSelected(), [selectedKey]);
  useLayoutEffect(() => {
    const resizes = new ResizeObserver(() => followSize());
    if (list.current) resizes.observe(list.current);
    return () => resizes.disconnect();
  }, []);

  const tops = topsNow();
  const first = indexes.get(near.first) ?? 0;
  const inPage = new Set(Array.from({ length: Math.min(near.count, rows.length - first) }, (_, at) => first + at));
  for (const key of [near.focused, selectedKey]) {
    const index = indexes.get(key ?? '');
    if (index !== undefined) inPage.add(index);
  }
  const shown = [...inPage].sort((a, b) => a - b);
  const gap = (from: number, to: number) =>
    from < to && <div style={{ height: (tops[to] ?? 0) - (tops[from] ?? 0) }} />;

  return (
    <div ref={list} onScroll={scroll} {...rest}>
      {shown.map((index, at) => {
        const row = rows[index] as Row;
        return (
          <Fragment key={row.key}>
            {gap((shown[at - 1] ?? -1) + 1, index)}
            <div data-row={row.key}>{children(row)}</div>
          </Fragment>
        );
      })}
      {gap((shown.at(-1) ?? -1) + 1, rows.length)}
    </div>
  );
}
