// Damages copies of files at random, and compares what the rendering engine shows of their pages before and after a build.
//   npm run measure -- damagedFiles FILE_OR_FOLDER… [--variants 8] [--seed 1] [--only 3] [--keep FOLDER]
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { parseArgs } from 'node:util';
import { joinBytes } from '../../src/shared/joinBytes';
import { openDocument } from '../../test/openDocument';
import { eachAlone } from './eachAlone';
import { pdfFiles } from './files';
import { ENGINE_DATA, loadEngine } from './loadEngine';

/** For all variants of a file. */
const TIME_LIMIT_MS = 600_000;
const SCALE = 0.4;
const MAX_PIXELS_ACROSS = 500;
/** Damage at them is what hurts most. */
const WORDS = 'obj endobj stream endstream xref trailer startxref /Length /Kids /Pages /Contents /Type >>'.split(' ');
const STRAYS = '()<>[]%/\n0';
/**
 * The strings are not mere labels: `inForm` compares with the first and looks for “packed” at the
 * end of the last.
 */
const FORMS = ['as it is', 'web-optimised', 'web-optimised and packed'] as const;
/**
 * Keyed by the form alone, which suffices because a process that damages files deals with a single
 * one. For several files the key would need the file too.
 */
const inForms = new Map<string, Uint8Array>();

interface Variant {
  index: number;
  damage: string;
  /** Mended: all that was still rightly shown is there, and more. */
  outcome: 'shown the same' | 'mended' | 'shown otherwise' | 'refused' | 'not shown before either';
  detail: string;
  buildMs: number;
}
interface Result {
  name: string;
  failure?: string;
  variants: Variant[];
  megabytes: number;
}

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    variants: { type: 'string', default: '8' },
    seed: { type: 'string', default: '1' },
    only: { type: 'string' },
    keep: { type: 'string' },
    one: { type: 'string' },
  },
});

// With `--one` the script tries all variants of one file. The JSON starts on a new line, apart
// from anything printed before, and the process ends only when it has been written out, whatever
// the engine may still keep open.
if (options.one) {
  const result = await tryVariants(options.one);
  process.stdout.write(`\n${JSON.stringify(result)}`, () => process.exit());
} else {
  // These are handed on to the process of each file, which needs the same seed and number to make
  // the same variants.
  const flags = ['variants', 'seed', 'only', 'keep'] as const;
  const results = await eachAlone<Result>(pdfFiles(positionals), {
    script: import.meta.filename,
    flags: flags.flatMap(flag => (options[flag] ? [`--${flag}`, options[flag]] : [])),
    timeLimitMs: TIME_LIMIT_MS,
    failed: (file, error) => ({
      name: basename(file),
      failure: String(error).slice(0, 300),
      variants: [],
      megabytes: 0,
    }),
  });
  report(results);
}

/** The first is the file as it is, so that a difference that comes with no damage is known. */
async function tryVariants(file: string): Promise<Result> {
  const engine = await loadEngine();
  // Nobody in the engine hears of some of its failures.
  process.on('unhandledRejection', () => {});
  const variants: Variant[] = [];
  // If the engine can't open even the undamaged file, the list is empty, and no variant of it can
  // count as mended.
  const undamaged = (await pictures(engine, new Uint8Array(readFileSync(file)))) ?? [];
  // `--variants 8` gives the numbers 0 to 8, nine in all with the undamaged one. `--only 3` makes
  // just variant 3, with the same damage as in a full run, since each number has its own random
  // sequence.
  const numbers = options.only
    ? [Number(options.only)]
    : Array.from({ length: Number(options.variants) + 1 }, (_, index) => index);
  for (const index of numbers) {
    const { bytes, damage } = damaged(file, index);
    const variant = { index, damage, ...(await compare(engine, bytes, undamaged)) };
    variants.push(variant);
    // Only bytes that led to a bad outcome are worth keeping.
    if (!options.keep || !['shown otherwise', 'refused'].includes(variant.outcome)) continue;
    mkdirSync(options.keep, { recursive: true });
    writeFileSync(join(options.keep, `${basename(file, '.pdf')}.${index}.pdf`), bytes);
  }
  return { name: basename(file), variants, megabytes: process.resourceUsage().maxRSS / 1024 };
}

type Engine = Awaited<ReturnType<typeof loadEngine>>;
type Picture = { width: number; pixels: Uint8Array };
type Pictures = readonly (Picture | undefined)[];

/**
 * Draws the damaged bytes, opens and builds them with our code, draws the result and judges it
 * page by page against the first pictures. What the engine couldn't show before the build is not
 * held against us.
 */
async function compare(
  engine: Engine,
  bytes: Uint8Array,
  undamaged: Pictures,
): Promise<Omit<Variant, 'index' | 'damage'>> {
  const before = await pictures(engine, bytes);
  if (!before?.some(Boolean)) return { outcome: 'not shown before either', detail: '', buildMs: 0 };
  const start = performance.now();
  const time = () => Math.round(performance.now() - start);
  let built: Uint8Array;
  let saved = [...before.keys()];
  try {
    const { pages, build } = await openDocument([bytes]);
    // Pages are compared by position, which means nothing when the two disagree on how many there
    // are.
    if (pages.length !== before.length)
      return { outcome: 'refused', detail: `${pages.length} of ${before.length} pages found`, buildMs: time() };
    // A page that can't be saved must be deleted first.
    const { bytes: file } = await build().catch(() => {
      // The second try leaves out the pages that showed nothing before. `saved` keeps the old
      // positions of those that stay; if this build fails too, the file is refused.
      saved = saved.filter(at => before[at]);
      return build(pages.filter((_, at) => before[at]));
    });
    built = file;
  } catch (error) {
    return { outcome: 'refused', detail: String(error), buildMs: time() };
  }
  // Taken before the result is drawn, so it covers opening and building, with a second try if
  // there was one.
  const buildMs = time();
  const taken = (await pictures(engine, built)) ?? [];
  // Puts the new pictures back at their old positions. If page 2 of 3 was left out, `saved` is [0,
  // 2]: position 2 takes picture 1, and position 1 gets nothing, as `indexOf` gives -1.
  const after = before.map((_, at) => taken[saved.indexOf(at)]);
  // Pages without a picture before pass under either rule. The stricter rule is tried first, so
  // “mended” means that at least one picture did change.
  const isLike = (rule: typeof isSame) =>
    before.every((picture, at) => !picture || rule(picture, after[at], undamaged[at]));
  if (isLike(isSame)) return { outcome: 'shown the same', detail: '', buildMs };
  if (isLike(hasAllThatWasRight)) return { outcome: 'mended', detail: '', buildMs };
  const pages = before.flatMap((picture, at) => (picture && !isSame(picture, after[at]) ? at + 1 : []));
  return { outcome: 'shown otherwise', detail: `page(s) ${pages.slice(0, 5)} of ${before.length}`, buildMs };
}

/**
 * With equal width and equally many bytes, the height is equal too. The third parameter is there
 * so that both rules can be called alike.
 */
function isSame(picture: Picture, after?: Picture, _undamaged?: Picture) {
  return picture.width === after?.width && Buffer.compare(picture.pixels, after.pixels) === 0;
}

/**
 * A value may change if it was white before, or if it already differed from the undamaged picture.
 * With 0 before and 0 undamaged, 255 after fails, since something right was lost; with 0 before
 * and 255 undamaged, anything passes.
 */
function hasAllThatWasRight(picture: Picture, after?: Picture, undamaged?: Picture) {
  // Pictures of different sizes can't be compared value by value, so width and length must agree
  // in all three.
  const sizes = [picture, after, undamaged].map(one => `${one?.width} ${one?.pixels.length}`);
  if (!after || !undamaged || new Set(sizes).size > 1) return false;
  return picture.pixels.every(
    (value, at) => value === 255 || value !== undamaged.pixels[at] || value === after.pixels[at],
  );
}

/** Of each page, nothing for one that is blank or can't be drawn. */
async function pictures(engine: Engine, bytes: Uint8Array): Promise<Pictures | undefined> {
  // The engine gets a copy, as it may take over the buffer it is given, while the callers still
  // need these bytes.
  const task = engine.getDocument({ data: new Uint8Array(bytes), verbosity: 0, ...ENGINE_DATA });
  try {
    const pdf = await task.promise;
    // A page that fails still takes its place in the list, so that positions go on matching page
    // numbers.
    const taken: Pictures[number][] = [];
    for (let number = 1; number <= pdf.numPages; number++)
      taken.push(await picture(pdf, number).catch(() => undefined));
    return taken;
  } catch {
    return undefined;
  } finally {
    // Runs after success and failure alike; otherwise the documents of all variants would pile up
    // in one process.
    await task.destroy();
  }
}

async function picture(pdf: Awaited<ReturnType<Engine['getDocument']>['promise']>, number: number) {
  const page = await pdf.getPage(number);
  const { width, height } = page.getViewport({ scale: 1 });
  // A page of 612 × 792 points is drawn at 0.4, about 245 × 317 pixels. One 2000 points wide would
  // exceed the limit, so it gets 500 / 2000 = 0.25.
  const viewport = page.getViewport({ scale: Math.min(SCALE, MAX_PIXELS_ACROSS / Math.max(width, height)) });
  const factory = pdf.canvasFactory as {
    create(width: number, height: number): { canvas: HTMLCanvasElement; context: CanvasRenderingContext2D };
  };
  const [across, down] = [Math.ceil(viewport.width), Math.ceil(viewport.height)];
  const { canvas, context } = factory.create(across, down);
  await page.render({ canvas, canvasContext: context, viewport }).promise;
  page.cleanup();
  const { data } = context.getImageData(0, 0, across, down);
  // All values at 255 mean opaque white throughout. A blank page counts as not drawn, so nothing
  // is demanded of it later.
  return data.every(value => value === 255) ? undefined : { width: across, pixels: new Uint8Array(data.buffer) };
}

function damaged(file: string, index: number): { bytes: Uint8Array; damage: string } {
  // Everything below draws from this one sequence, so an added, dropped or reordered call changes
  // the damage that a seed stands for. The joined file also depends on what lies in the same
  // folder.
  const random = randomNumbers(`${options.seed} ${basename(file)} ${index}`);
  const below = (limit: number) => Math.floor(random() * limit);
  if (index === 0) return { bytes: new Uint8Array(readFileSync(file)), damage: 'none' };

  const form = FORMS[below(FORMS.length)] as (typeof FORMS)[number];
  let bytes = inForm(file, form);
  const damages: string[] = [form];
  /** Anywhere, or at one of the words that hold a file together. */
  function place() {
    const anywhere = below(bytes.length);
    if (below(3) === 0) return anywhere;
    const word = WORDS[below(WORDS.length)] as string;
    // A view of the same memory, not a copy; the offset matters because `bytes` may be part of a
    // larger buffer. The search starts at a random point, so later occurrences are hit as well.
    const found = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).indexOf(word, anywhere);
    // From two bytes before the word to one past its end: for “xref” `below(8)` gives 0 to 7, so
    // the place is -2 to +5 from its start. Without a match the random place stands.
    return found < 0 ? anywhere : Math.max(0, Math.min(bytes.length, found + below(word.length + 4) - 2));
  }
  // Three times in four 1 to 4 bytes, otherwise 1 to 2000.
  const few = () => 1 + below(below(4) === 0 ? 2000 : 4);
  const noise = (length: number) => Uint8Array.from({ length }, () => below(256));
  const kinds = {
    insert() {
      const at = place();
      const what = below(2) ? noise(few()) : Buffer.from(STRAYS.charAt(below(STRAYS.length)));
      damages.push(`${what.length} bytes inserted at ${at}`);
      bytes = joinBytes([bytes.subarray(0, at), what, bytes.subarray(at)]);
    },
    remove() {
      const [at, length] = [place(), few()];
      damages.push(`${length} bytes removed at ${at}`);
      // Past the end `subarray` gives nothing, so a removal that reaches further just shortens the
      // file.
      bytes = joinBytes([bytes.subarray(0, at), bytes.subarray(at + length)]);
    },
    overwrite() {
      const [at, length] = [place(), few()];
      damages.push(`${length} bytes overwritten at ${at}`);
      // Near the end the noise can run over it: 4 bytes at 98 of 100 make a file of 102.
      bytes = joinBytes([bytes.subarray(0, at), noise(length), bytes.subarray(at + length)]);
    },
    cut() {
      // At least the first 30 % stay: of 1000 bytes, a random 0.5 keeps 650.
      const at = Math.floor(bytes.length * (0.3 + 0.7 * random()));
      damages.push(`cut off at ${at}`);
      bytes = bytes.subarray(0, at);
    },
    join() {
      const others = pdfFiles([dirname(file)]);
      const other = others[below(others.length)] as string;
      const follows = new Uint8Array(readFileSync(other));
      // Each choice is even: the whole file or a random part of it, followed by the other one from
      // its start or from a random point.
      const [at, from] = [below(2) ? bytes.length : below(bytes.length), below(2) ? 0 : below(follows.length)];
      damages.push(`cut at ${at} and joined with ${basename(other)} from ${from}`);
      bytes = joinBytes([bytes.subarray(0, at), follows.subarray(from)]);
    },
  };
  // Repeated names weigh more: an insertion comes up in 3 of 9 draws, a cut in 1 of 9.
  const order = ['insert', 'insert', 'insert', 'remove', 'remove', 'overwrite', 'overwrite', 'cut', 'join'] as const;
  // One to three damages, each done to what the one before has left.
  for (let left = 1 + below(3); left > 0; left--) kinds[order[below(order.length)] as keyof typeof kinds]();
  return { bytes, damage: damages.join(', ') };
}

function inForm(file: string, form: (typeof FORMS)[number]): Uint8Array {
  const known = inForms.get(form);
  if (known) return known;
  const options = [
    '--linearize',
    '--deterministic-id',
    '--no-warn',
    `--object-streams=${form.endsWith('packed') ? 'generate' : 'disable'}`,
  ];
  // qpdf ends with 3 when it only had warnings, and its output is used. After errors (2), or with
  // no status because it was stopped or never started, the file is taken as it is.
  const { status, stdout } = spawnSync('qpdf', [...options, file, '-'], { maxBuffer: 1 << 29, timeout: TIME_LIMIT_MS });
  const bytes = new Uint8Array(form !== 'as it is' && status !== null && status !== 2 ? stdout : readFileSync(file));
  inForms.set(form, bytes);
  return bytes;
}

/** Evenly from 0 to 1, the same ones for the same seed. */
function randomNumbers(seed: string) {
  // The first four bytes of the hash are the starting state, so similar seeds still begin far
  // apart.
  let state = createHash('md5').update(seed).digest().readUInt32LE();
  return () => {
    // `| 0` and `Math.imul` keep the arithmetic in 32 bits, where plain products would lose their
    // low bits.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    // Made unsigned and divided by 2^32, the result never reaches 1, so `below(9)` gives at most
    // 8.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

function report(results: Result[]) {
  for (const { name, failure } of results) if (failure) console.log(`${name}: ${failure}`);
  const all = results.flatMap(({ name, variants }) => variants.map(variant => ({ ...variant, name })));
  for (const outcome of ['refused', 'shown otherwise']) {
    const lines = all.filter(variant => variant.outcome === outcome);
    for (const { name, index, damage, detail } of lines)
      console.log(`${outcome}: ${name} ${index}: ${detail} [${damage}]`);
  }
  const counts: Record<string, number> = {};
  for (const { outcome } of all) counts[outcome] = (counts[outcome] ?? 0) + 1;
  console.table(counts);
  // Without any variants or results these stay undefined, and their lines are left out.
  const [slowest] = all.toSorted((a, b) => b.buildMs - a.buildMs);
  const [largest] = results.toSorted((a, b) => b.megabytes - a.megabytes);
  if (slowest) console.log(`The slowest build: ${slowest.buildMs} ms, of ${slowest.name} ${slowest.index}`);
  if (largest)
    console.log(`The most memory, with the engine's: ${Math.round(largest.megabytes)} MB, for ${largest.name}`);
  // Only a file whose process failed makes the command fail; refused or differing variants are
  // just listed.
  if (results.some(result => result.failure)) process.exitCode = 1;
}
