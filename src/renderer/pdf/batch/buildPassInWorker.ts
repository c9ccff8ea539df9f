import type { BuiltFile, FileOrder, OwnSettings } from '../../../core/batch/building/fileToBuild';
import type { FileOptions } from '../../../core/batch/options';
import type { ProgressKind } from '../../../core/build/build';
import { STANDARD_INFO } from '../../../core/metadata/standard';
import { t } from '../../i18n';
import { layoutChoice } from '../../state/accessibility';
import { loadIdentity } from '../../state/comments/identity';
import { loadRedactionStyle } from '../../state/redaction/redactionStyle';
import { loadOptimizeChoice } from '../../state/reduction';
import { prepareBuild } from '../building/buildDocument';
import type { DrawPage } from '../building/buildMessages';
import { orderFromKept } from '../building/keptBuilders';
import { openSource } from '../opening/openSource';
import type { FileInWork, FileWatch, ProcessWatch } from './fileInWork';
import { type PageWishes, readFilePages } from './readFilePages';

interface Asked extends Omit<FileOrder, 'name' | 'own' | 'security' | 'isDecorated'> {
  /** Who stamps. */
  author?: string;
}

/** Builds a file once. With `wishes`, the rendering engine reads its pages before. */
export async function buildPassInWorker(
  file: FileInWork,
  { author = '', ...asked }: Asked,
  watch: ProcessWatch,
  wishes?: PageWishes,
): Promise<BuiltFile | null> {
  const { name, bytes, password, security, isDecorated, removedTexts } = file;
  const order: FileOrder = {
    ...asked,
    name,
    options: withoutOthers(asked.options),
    own: { ...ownSettings(), author },
    ...(security !== undefined && { security }),
    ...(isDecorated && { isDecorated }),
    ...(removedTexts && { removedTexts }),
  };
  watch.onStep(t('Préparation…'));
  const { signal, numberPages } = watch;
  const choices = { signal, numberPages, onProgress: progressOf(asked.options, watch) };
  if (wishes) return buildPassOfReadPages(file, order, choices, wishes, watch);
  const pictures = pagePictures(file);
  try {
    const whole = { type: 'file', order, password } as const;
    return await orderFromKept<BuiltFile | null>([[name, bytes]], whole, { ...choices, drawPage: pictures.draw });
  } finally {
    pictures.end();
  }
}

async function buildPassOfReadPages(
  file: FileInWork,
  order: FileOrder,
  choices: Pick<Parameters<typeof orderFromKept>[2], 'signal' | 'onProgress' | 'numberPages'>,
  wishes: PageWishes,
  watch: FileWatch,
) {
  const { sources, pages, extras, notes, missing, isRedacted, end } = await readFilePages(file, wishes, watch);
  try {
    const [own] = sources;
    const { files, options, drawPage } = await prepareBuild(sources, pages, extras, {});
    const { binaries, onStep: _, ...sent } = options;
    const read = { pages, structure: own?.structure ?? 'none', options: sent };
    const security = file.security !== undefined ? file.security : (own?.security ?? null);
    const wanted = isRedacted ? order.options : { ...order.options, redact: null };
    watch.onStep(t('Préparation…'));
    const built = await orderFromKept<BuiltFile>(
      [...files],
      { type: 'file', order: { ...order, options: wanted, security }, read },
      { ...choices, binaries, drawPage },
    );
    return { ...built, notes: [...notes, ...built.notes], missing: [...missing, ...built.missing] };
  } finally {
    end();
  }
}

/** A signature and a profile come after the build. */
const withoutOthers = ({ profile: _, signature: __, scanPrep: ___, ...options }: FileOptions) => options;

/** A worker can't read them. */
const ownSettings = (): Omit<OwnSettings, 'author'> => ({
  redactionStyle: loadRedactionStyle(),
  identity: loadIdentity(),
  images: loadOptimizeChoice().custom,
  tagLayout: layoutChoice(),
});

const progressOf =
  ({ grayscale, standard, pdfa }: FileOptions, { onStep }: FileWatch) =>
  (_done: number, _total: number, what?: ProgressKind) => {
    const label = pdfa ? `PDF/A-${pdfa}` : standard ? STANDARD_INFO[standard].label : '';
    if (what === 'images') onStep(grayscale ? t('Niveaux de gris…') : t('Réduction de la taille…'));
    if (what === 'standard') onStep(t('Mise aux normes {label}…', { label }));
    if (what === 'web') onStep(t('Optimisation pour le Web…'));
  };

/** Few redactions need a picture of their page: only then the rendering engine opens the file. */
function pagePictures({ name, bytes, password }: FileInWork) {
  let opening: ReturnType<typeof openSource> | undefined;
  const draw: DrawPage = async (page, zones) => {
    opening ??= openSource({ name, bytes, password }, undefined, true);
    const { source } = await opening;
    return (await import('../building/redactionPictures')).drawWithoutZones(source, page, zones);
  };
  // If the file could not be opened, its drawing has failed and told it.
  const end = () => void opening?.then(({ source }) => source.destroy()).catch(() => {});
  return { draw, end };
}
