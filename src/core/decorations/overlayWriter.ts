import { createDrawAround } from '../content/drawAround';
import { addResource, isolateResources } from '../content/resources';
import { formatName, place } from '../content/writeContent';
import { layerKey } from '../document/readLayers';
import type { Rect, Size } from '../geometry/geometry';
import { t } from '../i18n';
import { declareChildren, declareLayer } from '../layers/declareLayer';
import { showLayers } from '../layers/writeSourceLayers';
import { coversSheet } from '../pageObjects/coversSheet';
import { PasswordError } from '../pdf/encryption/passwordError';
import { asDict, ensureDict, inheritedAt, setEntries, setEntry } from '../pdf/objects';
import { pageRotation } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFObject, PDFPage, PDFRef } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { hexText } from '../pdf/textString';
import { openTemplate } from './openTemplate';
import type { Overlay, OverlayLayer } from './overlays';
import { type LaidOverlay, overlaysOn, placeOverlay } from './placeOverlay';

/** On a layer that a page was imported as. */
const IMPORTED_KEY = 'OPdfImported';

interface Opened extends Overlay {
  template: Awaited<ReturnType<typeof openTemplate>>;
}

/** What pages draw of a template. */
interface Drawn {
  drawing: PDFRef;
  size: Size;
  layer?: PDFRef | undefined;
  /** The graphics state in which it is painted, unless that is the usual one. */
  state?: PDFObject | undefined;
}

/** The names that a page has for it. */
interface Names {
  resources: PDFRef;
  drawing: string;
  layer?: string | undefined;
  state?: string | undefined;
}

export type OverlayWriter = Awaited<ReturnType<typeof createOverlayWriter>>;

/**
 * Lays letterheads and imported pages on the pages of one document, as content like any other. `findLayer` gives the
 * document's own layer of a name.
 */
export async function createOverlayWriter(
  out: PDFDocument,
  overlays: readonly Overlay[],
  findLayer: (name: string) => PDFRef | undefined,
) {
  const { context } = out;
  const opened = await openTemplates(overlays, out);
  const drawings = new Map<string, Drawn>();
  const imported = new Map<string, { ref: PDFRef; label: string | undefined; hidden: boolean }>();
  /** Pages that share their resources go on doing so. */
  const named = new Map<PDFDict, Map<Drawn, Names>>();
  const around = createDrawAround(context);

  function layerFor({ name, existing, group, hidden = false }: OverlayLayer): PDFRef {
    const known = (existing && findLayer(name)) || imported.get(name)?.ref;
    if (known) return known;
    // The document gets it at the end, when those of its files are there.
    const ref = context.nextRef();
    imported.set(name, { ref, label: group?.trim(), hidden });
    return ref;
  }

  async function drawnOnce(overlay: Opened, index: number, multiplies: boolean): Promise<Drawn> {
    const { template, layer, name } = overlay;
    const key = `${opened.indexOf(overlay)} ${index} ${multiplies}`;
    const known = drawings.get(key);
    if (known) return known;
    const { drawing, size } = await template.page(index).catch(unreadable(name));
    const { opacity = 1 } = layer ?? {};
    const isPlain = opacity >= 1 && !multiplies;
    const state = { Type: 'ExtGState', ca: opacity, CA: opacity, ...(multiplies && { BM: 'Multiply' }) };
    const drawn: Drawn = {
      drawing: isPlain ? drawing : await asGroup(drawing, size),
      size,
      layer: layer && layerFor(layer),
      state: isPlain ? undefined : context.obj(state),
    };
    drawings.set(key, drawn);
    return drawn;
  }

  /** Makes a group of a drawing, so that what it draws doesn't shine through itself. */
  async function asGroup(drawing: PDFRef, { width, height }: Size) {
    const form = await contentStream(context, ['/P Do']);
    const Resources = { XObject: { P: drawing } };
    const entries = { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, width, height], Resources };
    setEntries(form.dict, { ...entries, Group: { S: 'Transparency' } });
    return context.register(form);
  }

  function namesOn(page: PDFPage, drawn: Drawn): Names {
    const before = asDict(inheritedAt(page.node, 'Resources'));
    const known = before && named.get(before)?.get(drawn);
    if (known) {
      setEntry(page.node, 'Resources', known.resources);
      return known;
    }
    isolateResources(page);
    const resources = ensureDict(page.node, 'Resources');
    const add = (kind: string, resource: PDFObject, prefix: string) =>
      formatName(addResource(resources, kind, resource, prefix));
    const { drawing, layer, state } = drawn;
    const names: Names = {
      resources: context.register(resources),
      drawing: add('XObject', drawing, 'OPdfModel'),
      layer: layer && add('Properties', layer, 'OPdfL'),
      state: state && add('ExtGState', state, 'OPdfLA'),
    };
    setEntry(page.node, 'Resources', names.resources);
    if (before) named.set(before, (named.get(before) ?? new Map<Drawn, Names>()).set(drawn, names));
    return names;
  }

  async function operators(page: PDFPage, view: Rect, laid: readonly LaidOverlay[], multiplies = false) {
    const lines: string[] = [];
    for (const { overlay, index } of laid) {
      const drawn = await drawnOnce(overlay as Opened, index, multiplies);
      const { drawing, state, layer } = namesOn(page, drawn);
      const matrix = placeOverlay(overlay, drawn.size, view, pageRotation(page));
      // Readers for the blind pass over a letterhead.
      const shown = ['/Artifact BMC q', ...(state ? [`${state} gs`] : []), place(matrix), `${drawing} Do Q EMC`].join(
        ' ',
      );
      lines.push(layer ? `/OC ${layer} BDC ${shown} EMC` : shown);
    }
    return lines.join('\n');
  }

  return {
    /** `view` is what will be seen of the page, which is the document's `number`th. */
    async writePage(page: PDFPage, number: number, view: Rect) {
      const { under, over } = overlaysOn(opened, number);
      const isHidden = under.some(({ overlay }) => overlay.shines) && (await coversSheet(page, view));
      const draw = isHidden ? around.over : around.under;
      if (under.length) await draw(page, await operators(page, view, under, isHidden));
      if (over.length) await around.over(page, await operators(page, view, over));
    },

    /** Draws on a page whose content is a picture, which would hide what lies under it. False when there is nothing. */
    async writeOnPicture(page: PDFPage, number: number, view: Rect) {
      const { under, over } = overlaysOn(opened, number);
      if (under.length + over.length === 0) return false;
      const shining = await operators(page, view, under, true);
      await around.over(page, `${shining}\n${await operators(page, view, over)}`);
      return true;
    },

    /** Once the catalogue has the layers of the files. */
    finish() {
      const brought = opened.flatMap(({ template }) => [...template.layers().keys()]);
      for (const [name, { ref, label, hidden }] of imported) {
        const Name = hexText(name || t('Calque importé'));
        context.assign(ref, context.obj({ Type: 'OCG', Name, [IMPORTED_KEY]: true }));
        declareLayer(out, ref, label, brought);
        if (hidden) showLayers(out, new Map([[layerKey(ref), false]]));
      }
      const listed = new Set<PDFRef>();
      for (const { template, layer } of opened) {
        const children = [...template.layers()].filter(([ref]) => !listed.has(ref));
        if (layer && children.length) declareChildren(out, layerFor(layer), new Map(children));
        for (const [ref] of children) listed.add(ref);
      }
    },
  };
}

const unreadable = (name: string) => (cause: unknown) => {
  const why = cause instanceof PasswordError && t('« {name} » : {error}', { name, error: cause.message });
  throw new Error(why || t('« {name} » est illisible.', { name }), { cause });
};

/** Opens each file once, but for one whose layers are kept here and not there. */
async function openTemplates(overlays: readonly Overlay[], out: PDFDocument): Promise<Opened[]> {
  const known = { kept: new Map<Uint8Array, Opened['template']>(), final: new Map<Uint8Array, Opened['template']>() };
  const opened: Opened[] = [];
  for (const overlay of overlays) {
    const { bytes, name, layer } = overlay;
    const templates = layer?.keepLayers ? known.kept : known.final;
    const template =
      templates.get(bytes) ?? (await openTemplate(bytes, out, !!layer?.keepLayers).catch(unreadable(name)));
    templates.set(bytes, template);
    opened.push({ ...overlay, pageCount: template.pageCount, template });
  }
  return opened;
}
