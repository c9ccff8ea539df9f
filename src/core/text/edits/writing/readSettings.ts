import { fillOf, INITIAL_FILL, setFill } from '../../../content/fill';
import { type ContentOp, isDict, isName, isNumber, isString } from '../../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../../content/paths';
import { changedSpace, drawnBox, innerSpace } from '../../../content/spaces';
import { hexString } from '../../../content/writeContent';
import { IDENTITY, intersect, type Matrix, type Rect } from '../../../geometry/geometry';
import { dictAt, entriesOf, entryAt, numberAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import type { ContentText, PageText, TextFragment } from '../../pageText';
import { strokeOf } from '../letters/measure';
import { INITIAL, type Setting } from './setting';

/** The parameters that change how text looks, with what they are at first. */
const PARAMETERS: Readonly<Record<string, string>> = {
  BM: '/Normal',
  OP: 'false',
  op: 'false',
  OPM: '0',
  AIS: 'false',
  TK: 'true',
};

/** What is in force for each of these fragments. */
export function readSettings(
  { streams }: PageText,
  pageResources: PDFDict | undefined,
  runs: Iterable<TextFragment>,
): (run: TextFragment) => Setting {
  const wanted = new Map<string, Map<number, Setting>>();
  const want = (id: string, op: number) => {
    const ofContent = wanted.get(id) ?? new Map<number, Setting>();
    if (!wanted.has(id)) {
      wanted.set(id, ofContent);
      const { caller } = streams.get(id) as ContentText;
      if (caller) want(caller.id, caller.op);
    }
    ofContent.set(op, INITIAL);
  };
  for (const { stream, op } of runs) want(stream, op);

  const places = new Map<string, Matrix>([['', IDENTITY]]);
  // Every form comes after its caller.
  for (const content of streams.values()) {
    const found = wanted.get(content.id);
    if (!found) continue;
    const { caller, stream } = content;
    const around = caller && (wanted.get(caller.id)?.get(caller.op) as Setting);
    const place = places.get(caller ? `${caller.id}@${caller.op}` : '') ?? IDENTITY;
    const matrix = stream ? innerSpace(stream.dict, place) : place;
    const walk = new Walk(
      content,
      content.resources ?? pageResources,
      matrix,
      around ? inForm(around, content, matrix) : INITIAL,
    );
    for (const [index, operation] of content.ops.entries()) {
      if (found.has(index)) {
        found.set(index, walk.setting);
        places.set(`${content.id}@${index}`, walk.ctm);
      }
      walk.take(operation);
    }
  }
  return run => wanted.get(run.stream)?.get(run.op) ?? INITIAL;
}

/** A group is made on its own, and drawn with what is in force around it. */
function inForm(around: Setting, { stream }: ContentText, matrix: Matrix): Setting {
  const dict = stream?.dict;
  const box = drawnBox(dict, matrix);
  const layer = entryAt(dict, 'OC');
  const group = dictAt(dict, 'Group') && {
    opacity: INITIAL.opacity,
    groupOpacity: around.groupOpacity * around.opacity.fill,
  };
  return {
    ...around,
    ...group,
    clip: box ? clipped(around.clip, box) : around.clip,
    layers: layer ? [...around.layers, layer] : around.layers,
  };
}

const NOWHERE: Rect = [0, 0, 0, 0];
const clipped = (clip: Rect | null, box: Rect): Rect => intersect(clip ?? box, box) ?? NOWHERE;

class Walk {
  private readonly saved: { setting: Setting; ctm: Matrix; stroke: typeof INITIAL_FILL }[] = [];
  private readonly marks: Pick<Setting, 'layers' | 'tag'>[] = [];
  private stroke = INITIAL_FILL;
  private path = new PathBounds();
  private clips = false;

  constructor(
    private readonly content: ContentText,
    private readonly resources: PDFDict | undefined,
    public ctm: Matrix,
    public setting: Setting,
  ) {}

  take(operation: ContentOp) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    switch (op) {
      case 'q':
        this.saved.push({ setting: this.setting, ctm: this.ctm, stroke: this.stroke });
        break;
      case 'Q': {
        const { layers, tag } = this.setting;
        const saved = this.saved.pop();
        if (!saved) break;
        this.ctm = saved.ctm;
        this.stroke = saved.stroke;
        this.setting = { ...saved.setting, layers, tag };
        break;
      }
      case 'cm':
        this.ctm = changedSpace(operation, this.ctm);
        break;
      case 'w':
        this.set({
          lineWidth: (numbers[0] ?? 1) * Math.sqrt(Math.abs(this.ctm[0] * this.ctm[3] - this.ctm[1] * this.ctm[2])),
        });
        break;
      case 'G':
      case 'RG':
      case 'K':
      case 'CS':
      case 'SC':
      case 'SCN':
        this.stroke = setFill(this.stroke, { ...operation, op: op.toLowerCase() }, this.resources);
        this.set({ stroke: strokeOf(fillOf(this.stroke, this.content.caller !== undefined).ops) });
        break;
      case 'gs':
        this.setParameters(dictAt(dictAt(this.resources, 'ExtGState'), isName(args[0]) ? args[0].v : ''));
        break;
      case 'BMC':
      case 'BDC':
        this.open(operation);
        break;
      case 'EMC':
        this.set(this.marks.pop() ?? {});
        break;
      default:
        if (CONSTRUCTING.has(op)) {
          this.path.add(operation, this.ctm);
          this.clips ||= op === 'W' || op === 'W*';
        } else if (PAINTING.has(op)) {
          if (this.clips) this.set({ clip: clipped(this.setting.clip, this.path.rect) });
          this.path = new PathBounds();
          this.clips = false;
        }
    }
  }

  private set(changes: Partial<Setting>) {
    this.setting = { ...this.setting, ...changes };
  }

  private setParameters(dict: PDFDict | undefined) {
    const { parameters, opacity, lineWidth } = this.setting;
    const all = { ...parameters, ...Object.fromEntries(entriesOf(dict)) };
    const chosen = Object.keys(PARAMETERS).filter(key => all[key] && String(all[key]) !== PARAMETERS[key]);
    this.set({
      parameters: Object.fromEntries(chosen.map(key => [key, all[key]])),
      opacity: { fill: numberAt(dict, 'ca') ?? opacity.fill, stroke: numberAt(dict, 'CA') ?? opacity.stroke },
      lineWidth: numberAt(dict, 'LW') ?? lineWidth,
    });
  }

  private open({ op, args: [name, properties] }: ContentOp) {
    const { layers, tag } = this.setting;
    this.marks.push({ layers, tag });
    if (!isName(name)) return;
    const lists = dictAt(this.resources, 'Properties');
    const layer = name.v === 'OC' && op === 'BDC' && isName(properties) && entryAt(lists, properties.v);
    if (layer) this.set({ layers: [...layers, layer] });
    const inline = isDict(properties) ? properties.v : undefined;
    const named = isName(properties) ? dictAt(lists, properties.v) : undefined;
    const [number, language] = [inline?.get('MCID'), inline?.get('Lang')];
    const mcid = isNumber(number) ? number : numberAt(named, 'MCID');
    const lang = isString(language) ? hexString(language.v) : undefined;
    if (mcid !== undefined) this.set({ tag: { name: name.v, mcid, lang, form: this.content.stream } });
    else if (name.v === 'Artifact') this.set({ tag: { name: name.v } });
  }
}
