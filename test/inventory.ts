// What a PDF carries, as qpdf reads it: none of our code takes part. Objects are told by content and pages by their
// numbers, so that the lines of two files can be compared.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';

/** In qpdf's JSON a name is "/Name", a string "u:text" or "b:hex", a reference "12 0 R". */
type Value = string | number | boolean | null | undefined | Value[] | Dict;
type Dict = { [key: string]: Value };

/** They lead back or sideways, or are renumbered. */
const UNTOLD = /^\/(Parent|P|Prev|Length|Popup|StructParents?|Kids|IRT)$/;
/**
 * Left out of the metadata below, since rewriting a file may change these though its content stays
 * the same.
 */
const RENEWED = /^\/(Producer|ModDate|GTS_PDF\w+)$/;
/** Entries of the catalogue that have a list of their own, or that no rewritten file may keep. */
const LISTED =
  /^\/(Type|Pages|Outlines|Dests|Names|AcroForm|OCProperties|StructTreeRoot|PageLabels|Metadata|AA|Perms|DSS)$/;

export const TIME_LIMIT_MS = 60_000;

export function qpdf(...args: string[]) {
  // The streams come inline in the JSON, hence room for 512 MiB. More output than that, a timeout
  // or a missing qpdf leaves the status null, which counts as not succeeded.
  const { status, stdout, stderr } = spawnSync('qpdf', args, {
    encoding: 'utf8',
    maxBuffer: 1 << 29,
    timeout: TIME_LIMIT_MS,
  });
  // 3: it has warned, and gone on.
  return { succeeded: status === 0 || status === 3, stdout, stderr };
}

export type Inventory = NonNullable<ReturnType<typeof inventory>>;

/** Nothing for a file that qpdf can't read. */
export function inventory(file: string, password = '') {
  const keys = ['qpdf', 'pages'].map(key => `--json-key=${key}`);
  // Streams stay as they are stored, so the hashes made of them below also differ when the same
  // content is compressed in another way.
  const read = qpdf(
    `--password=${password}`,
    '--json=2',
    ...keys,
    '--json-stream-data=inline',
    '--decode-level=none',
    file,
  );
  if (!read.succeeded) return undefined;
  const json = JSON.parse(read.stdout);
  const pageRefs: string[] = json.pages.map((page: Dict) => page.object);
  // The first entry of json.qpdf is a header; the second holds the trailer and the objects, under
  // keys such as "obj:12 0 R".
  const { follow, dict, list, tell, pairs, dataOf } = reader(json.qpdf[1], pageRefs);

  const trailer = dict(json.qpdf[1].trailer.value);
  const catalog = dict(trailer['/Root']);
  const [names, form] = [dict(catalog['/Names']), dict(catalog['/AcroForm'])];
  // Destinations stand in a dictionary, in a name tree or in both. The keys keep qpdf's spelling,
  // "/A" from the first and "u:A" from the second, so a link's name finds the one of its own kind.
  const named = new Map([...Object.entries(dict(catalog['/Dests'])), ...pairs(names['/Dests'])]);
  // Entries that lead to no object are dropped. Pages count from 1.
  const annotations = pageRefs.flatMap((ref, index) =>
    list(dict(ref)['/Annots']).flatMap(entry => (follow(entry) ? [{ page: index + 1, annotation: dict(entry) }] : [])),
  );
  const ofKind = (test: (subtype: Value) => boolean) =>
    annotations.filter(({ annotation }) => test(annotation['/Subtype']));

  /** Where it leads: a name with what it stands for. */
  function target(holder: Dict) {
    const action = dict(holder['/A']);
    // An entry's own /Dest goes before the /D of a GoTo action. A name is told with its meaning,
    // as in "u:Intro = [p3 /Fit]", so a name that has lost its destination shows as "= null".
    const dest = follow(holder['/Dest'] ?? (action['/S'] === '/GoTo' ? action['/D'] : undefined));
    const meaning = typeof dest === 'string' ? ` = ${tell(named.get(dest))}` : '';
    return `${holder['/A'] ? tell(action) : tell(dest)}${meaning}`;
  }
  // Goes through a tree depth first and gives a line for each node, indented by one space per
  // level. The stack is its own, so a deep tree can't exhaust that of the calls. Tops and kids are
  // put on it in reverse, so that they come off in the document's order.
  function walk(tops: Value[], kidsOf: (node: Dict) => Value[], describe: (node: Dict) => string) {
    const [lines, seen] = [[] as string[], new Set<Dict>()];
    const waiting = tops.map(value => ({ value, depth: 0 })).reverse();
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const [node, depth] = [dict(next.value), next.depth + 1];
      // Follows from dict giving the same object for the same reference: a node met again is
      // skipped, so a circle ends. Missing nodes come as empty dictionaries and get no line.
      if (seen.has(node) || Object.keys(node).length === 0) continue;
      seen.add(node);
      lines.push(' '.repeat(next.depth) + describe(node));
      for (const value of kidsOf(node).toReversed()) waiting.push({ value, depth });
    }
    return lines;
  }
  function children(item: Dict) {
    const items = new Set<Dict>();
    // Follows the chain of siblings until it breaks off or comes back to an item already taken.
    for (let next = item['/First']; follow(next) && !items.has(dict(next)); next = dict(next)['/Next'])
      items.add(dict(next));
    return [...items];
  }
  function ancestry(kid: Dict) {
    const line = new Set([kid]);
    // A loop over a set also visits what is added meanwhile, so this climbs from the kid to the
    // root, in that order. A circle of parents adds nothing new and ends it.
    for (const node of line) if (follow(node['/Parent'])) line.add(dict(node['/Parent']));
    return [...line];
  }
  const text = (value: Value) => `${follow(value) ?? ''}`.replace(/^u:/, '');
  // Names are gathered upwards and then turned round: "city" below "address" gives "address.city".
  // A node without a name, such as a bare widget, adds nothing.
  const fullName = (field: Dict) =>
    ancestry(field)
      .flatMap(node => text(node['/T']) || [])
      .reverse()
      .join('.');
  // The nearest holder wins, from the field itself through its parents; the form's own entry is
  // the last resort.
  const inherited = (field: Dict, key: string) =>
    [...ancestry(field), form].find(node => follow(node[key]) != null)?.[key];
  const entries = (holder: Dict, wanted: (key: string) => boolean) =>
    Object.keys(holder)
      .filter(key => wanted(key) && follow(holder[key]) != null)
      .map(key => `${key} ${tell(holder[key])}`);
  const isElement = (kid: Value) => '/S' in dict(kid);
  const widgets = ofKind(subtype => subtype === '/Widget');
  const isSigned = (widget: Dict) => inherited(widget, '/FT') === '/Sig' && !!inherited(widget, '/V');

  return {
    pages: pageRefs.map(ref => {
      // A page inherits from the nodes above it. Merged from the root down, so that nearer entries
      // replace farther ones and the page's own come last.
      const page = Object.assign({}, ...ancestry(dict(ref)).reverse());
      return entries(page, key => /Box$|^\/(Rotate|UserUnit|Trans|Dur|Tabs|Group|VP|B)$/.test(key))
        .sort()
        .join(' ');
    }),
    bookmarks: walk(
      children(dict(catalog['/Outlines'])),
      children,
      item => `${text(item['/Title'])} → ${target(item)}`,
    ),
    destinations: Array.from(named, ([name, dest]) => `${name} → ${tell(dest)}`).sort(),
    links: ofKind(subtype => subtype === '/Link').map(({ page, annotation }) => `${page} → ${target(annotation)}`),
    comments: ofKind(subtype => subtype !== '/Link' && subtype !== '/Widget').map(
      ({ page, annotation }) => `${page} ${tell(annotation)}`,
    ),
    fields: widgets.map(({ page, annotation }) => {
      // The value of a signed field is told as null, since the signature has its own list. The
      // facts keep their places: a missing one also shows as "null".
      const facts = ['/V', '/DA', '/Q', '/Ff', '/Opt'].map(key =>
        isSigned(annotation) && key === '/V' ? null : inherited(annotation, key),
      );
      return `${page} ${fullName(annotation)} ${facts.map(fact => tell(fact)).join(' ')}`;
    }),
    fieldTree: walk(
      list(form['/Fields']),
      field => list(field['/Kids']),
      field => text(field['/T']) || '·',
    ),
    form: [
      ...entries(form, key => !/^\/(Fields|CO|SigFlags)$/.test(key)),
      ...list(form['/CO'])
        .filter(follow)
        .map(field => `/CO ${fullName(dict(field))}`),
    ],
    signatures: widgets.filter(({ annotation }) => isSigned(annotation)).map(({ annotation }) => fullName(annotation)),
    layers: entries(dict(catalog['/OCProperties']), () => true),
    tags: walk(
      list(dict(catalog['/StructTreeRoot'])['/K']),
      element => list(element['/K']).filter(isElement),
      ({ '/K': kids, ...element }) =>
        `${tell(element)} ${list(kids)
          .filter(kid => !isElement(kid))
          .map(kid => tell(kid, 2))}`,
    ),
    attachments: pairs(names['/EmbeddedFiles']).map(([key, file]) => `${key} ${tell(file)}`),
    labels: pairs(catalog['/PageLabels']).map(([index, label]) => `${index} ${tell(label)}`),
    scripts: [
      ...pairs(names['/JavaScript']).map(([key, script]) => `${key} ${tell(script)}`),
      ...[
        catalog,
        ...pageRefs.map(dict),
        ...new Set(widgets.flatMap(({ annotation }) => ancestry(annotation))),
      ].flatMap(holder => entries(holder, key => key === '/AA' || key === '/A')),
    ],
    metadata: [
      ...entries(dict(trailer['/Info']), key => !RENEWED.test(key)),
      ...entries(catalog, key => !LISTED.test(key)),
      ...entries(names, key => !/^\/(Dests|EmbeddedFiles|JavaScript)$/.test(key)),
      ...(dataOf(catalog['/Metadata']) ? ['XMP'] : []),
    ],
  };
}

/**
 * Gives the functions that read qpdf's objects, whether a value stands in place or behind a
 * reference. Objects come out as they are, not as copies, so callers can recognise them in a Set.
 */
function reader(objects: Record<string, { value?: Value; stream?: { dict: Dict; data: string } }>, pageRefs: string[]) {
  const isRef = (value: Value): value is string => typeof value === 'string' && /^\d+ \d+ R$/.test(value);
  const pageNumbers = new Map<Value, number>(pageRefs.map((ref, index) => [ref, index + 1]));
  const dataOf = (value: Value) => (isRef(value) ? objects[`obj:${value}`]?.stream?.data : undefined);
  function follow(value: Value): Value {
    const object = isRef(value) ? objects[`obj:${value}`] : { value };
    // A stream counts as its dictionary. A missing object and a null both become undefined, while
    // 0, false and empty text stay as they are.
    return object?.stream?.dict ?? object?.value ?? undefined;
  }
  function dict(value: Value): Dict {
    const object = follow(value);
    return typeof object === 'object' && object !== null && !Array.isArray(object) ? object : {};
  }
  const list = (value: Value): Value[] => {
    const object = follow(value);
    // A single value counts as a list of one. It is given as it came, still a reference, so that
    // tell can recognise a page or find a stream's data.
    return Array.isArray(object) ? object : object === undefined ? [] : [value];
  };

  // Writes a value out with what it refers to, free of object numbers. The depth limits long
  // chains and ends circles with "…".
  function tell(value: Value, depth = 5): string {
    // Asked before the reference is followed: a page is told by its number, as "p3", and not by
    // its content.
    if (pageNumbers.has(value)) return `p${pageNumbers.get(value)}`;
    const object = follow(value);
    // A page that is not in the tree is no page.
    if (object === undefined || dict(object)['/Type'] === '/Page') return 'null';
    if (typeof object !== 'object' || object === null) return `${object}`;
    if (depth === 0) return '…';
    if (Array.isArray(object)) {
      // A destination may give its page by index.
      const byIndex = typeof object[0] === 'number' && /^\/(Fit|XYZ)/.test(`${object[1]}`);
      // Indexes count from 0 and page numbers from 1, so [2 /Fit] becomes "[p3 /Fit]", just as a
      // reference to the third page would.
      return `[${object.map((item, at) => (byIndex && !at ? `p${Number(item) + 1}` : tell(item, depth - 1))).join(' ')}]`;
    }
    const data = dataOf(value);
    // A crypt filter changes the lists of filters.
    const keys = Object.keys(object).filter(
      key => !UNTOLD.test(key) && !(data && /^\/(Filter|DecodeParms)$/.test(key)),
    );
    // Entries that lead to nothing are dropped, so a dangling reference reads the same as no
    // entry.
    const told = keys.map(key => `${key} ${tell(object[key], depth - 1)}`).filter(entry => !entry.endsWith(' null'));
    // Eight digits of a hash stand for the stream's data, which would be too long for a line.
    return `<${told.join(' ')}>${data ? createHash('md5').update(data).digest('hex').slice(0, 8) : ''}`;
  }

  /** Of a name tree or a number tree. */
  function pairs(root: Value): [string, Value][] {
    const nodes = new Set([dict(root)]);
    const inOrder = (node: Dict): [string, Value][] => [
      ...list(node['/Names'] ?? node['/Nums']).flatMap((key, at, all): [string, Value][] =>
        at % 2 ? [] : [[`${follow(key)}`, all[at + 1]]],
      ),
      ...list(node['/Kids'])
        .map(dict)
        .flatMap(kid => (nodes.has(kid) || !nodes.add(kid) ? [] : inOrder(kid))),
    ];
    return inOrder(dict(root));
  }
  return { follow, dict, list, tell, pairs, dataOf };
}
