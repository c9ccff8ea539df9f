/*
 * Gets pages from a scanner and collects them as pictures, with sentences about whatever went
 * wrong. wayOf turns the settings into one way of scanning; acquire runs it, once for a batch or
 * again and again for single pages while the user wants more. Pages don't come back as the result
 * of a scan: they arrive through onPage, where keep adds them to the same Acquired object that
 * acquire returns. That is why pages received before a jam or a cancel survive it.
 */
import type { ScannedPage, ScanResult } from '../../../bridge/scanning';
import { normalizeScannerSettings } from '../../../core/scanning/scannerSettings';
import { t } from '../../i18n';
import { type NamedFile, smallScans } from '../../pdf/creation/images';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { Platform } from '../../platform/platform';
import type { Taking } from '../../platform/scanner';
import type { ScanSettings } from '../../state/ocr/scanning';
import type { ActionWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/dialogs/prompts';
import { describeScannerSettings } from './scannerLabels';

/** Whatever went wrong, the pages are good. */
interface Acquired {
  pictures: NamedFile[];
  /** Both sides were asked for, and only the front ones came. */
  simplex: boolean;
  /** What the user has to know, in whole sentences. */
  troubles: string[];
}

/** One of the ways to get pages from a scanner. */
interface Way {
  /**
   * The platform reports pages through taking; the promise only tells how the scan ended.
   */
  scan(page: number, taking: Taking): Promise<ScanResult>;
  /** Shown while the page of this number is scanned. */
  label(page: number): string;
  /** The way gives one page at a time. */
  isSingle?: boolean;
  /** In place of the usual sentences. */
  troubles?: Partial<Record<ScanResult['status'], string>>;
}

const NO_SCANNER = t('Aucun scanner détecté : vérifiez qu’il est branché, allumé et installé dans Windows.');
/** Who closes the dialog himself needs no word. */
const TROUBLES: Readonly<Record<ScanResult['status'], string>> = {
  ok: '',
  cancel: '',
  nodevice: NO_SCANNER,
  nodriver: t(
    'Le pilote TWAIN de ce scanner est introuvable : branchez et allumez le scanner, ou réinstallez son pilote.',
  ),
  nofeeder: t('Ce scanner n’a pas de chargeur de documents : choisissez la vitre dans les réglages du scanner.'),
  empty: t('Le chargeur de documents est vide : posez les feuilles et recommencez.'),
};

/**
 * The first match wins: TWAIN, then retained settings, then the feeder, then the Windows dialog. A
 * TWAIN scanner therefore ignores both retained and source.
 */
function wayOf({ scanner }: Platform, { scanner: saved, retained, scannerSettings, source }: ScanSettings): Way {
  if (saved?.driver === 'twain') {
    return {
      scan: (_page, taking) => scanner.twain(saved.source, taking),
      label: () => t('Numérisation par « {name} » (fenêtre du scanner)…', { name: saved.label }),
      troubles: {
        nodevice: t('Scanner TWAIN introuvable : est-il branché et allumé ?'),
        cancel: t('Numérisation annulée.'),
      },
    };
  }
  if (retained) {
    const settings = normalizeScannerSettings(scannerSettings);
    const used = describeScannerSettings(settings);
    // The glass holds one page, so the user is asked for another; other sources deliver the whole
    // stack in one scan.
    const isSingle = settings.source === 'flatbed';
    return {
      scan: (_page, taking) => scanner.withSettings(saved?.source ?? '', settings, taking),
      label: x =>
        isSingle
          ? t('Numérisation de la page {x} ({used})…', { x, used })
          : t('Numérisation du paquet ({used})…', { used }),
      isSingle,
    };
  }
  if (source === 'feeder') {
    return {
      scan: (_page, taking) => scanner.feeder(saved?.source ?? '', taking),
      label: () => t('Numérisation du paquet par le chargeur de documents…'),
      troubles: {
        nofeeder: t(
          'Ce scanner n’a pas de chargeur de documents : dans « Numériser », choisissez les pages « Une à une ».',
        ),
      },
    };
  }
  // Here the page number goes to the platform too; in the other ways it serves the label at most.
  return {
    scan: (page, taking) => scanner.scan(page, taking),
    label: x => t('Numérisation de la page {x}… (boîte de dialogue du scanner)', { x }),
    isSingle: true,
  };
}

/** A jam, or the user's cancel, leaves the pages that are there. It fails when there is none. */
export async function acquire(app: ActionWindow, settings: ScanSettings): Promise<Acquired> {
  const { signal } = app;
  const way = wayOf(app.platform, settings);
  const acquired: Acquired = { pictures: [], simplex: false, troubles: [] };
  // These are the very arrays inside acquired, so what keep pushes during a scan is seen here.
  // They must be filled, never replaced.
  const { pictures, troubles } = acquired;
  const taking: Taking = { signal, onPage: page => keep(page, acquired) };
  try {
    do {
      // Counts pictures and not rounds: with two in hand the next page is number 3, and a page
      // that couldn't be read doesn't use up a number.
      const number = pictures.length + 1;
      app.track(() => way.label(number))(0, 1);
      const { status, simplex } = await way.scan(number, taking);
      // One scan that lost the back sides is enough; a later one can't reset it.
      acquired.simplex ||= !!simplex;
      // The way's own sentence goes first, then the usual one. A cancel says "Numérisation
      // annulée." with TWAIN, but elsewhere gives an empty text, which isn't added.
      const trouble = way.troubles?.[status] ?? TROUBLES[status];
      if (trouble) troubles.push(trouble);
      // A status other than "ok" ends the loop without an error, even when no picture has come;
      // the caller then finds the reason in troubles.
      if (status !== 'ok') break;
    } while (way.isSingle && !signal.aborted && (await wantsAnother(pictures.length)));
    // A stop by the user may also end the loop quietly. Throwing here sends it through the same
    // branch as an abort in the middle of a scan.
    signal.throwIfAborted();
  } catch (error) {
    // With nothing to save the failure goes on to the caller, as the abort reason if the user
    // stopped it. With at least one picture it becomes a sentence and the pictures are returned.
    if (pictures.length === 0) throw signal.aborted ? signal.reason : error;
    troubles.push(
      signal.aborted
        ? t('La numérisation a été arrêtée.')
        : t('La numérisation s’est interrompue : {error}', { error: describeLoadError(error) }),
    );
  }
  return acquired;
}

const wantsAnother = (length: number) =>
  askConfirm({
    title: t('Numérisation'),
    message: t('Page {length} numérisée. Numériser une autre page ?', { length }),
    confirm: t('Numériser une autre page'),
    cancel: t('Terminer'),
  });

/**
 * Catches its own errors, so that one unreadable page costs a sentence and not the rest of the
 * stack. One scanned page may give several pictures, which all bear its name.
 */
async function keep(page: ScannedPage, { pictures, troubles }: Acquired) {
  try {
    for (const bytes of await smallScans(page)) pictures.push({ name: page.name, bytes });
  } catch (error) {
    troubles.push(t('« {name} » : {error}', { name: page.name, error: describeLoadError(error) }));
  }
}
