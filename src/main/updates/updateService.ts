import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { UpdateCheck } from '../../bridge/updates';
import { formatDuration, formatSize } from '../../shared/quantities';
import { reasonOf } from '../../shared/reasonOf';
import { inFrench, t } from '../i18n';
import { logError } from '../journal/errorLog';
import { note } from '../journal/journal';
import type { JournalLevel } from '../journal/journalLine';
import type { RunTool } from '../tools/runTool';
import { askForUpdate, offerOf } from './askForUpdate';
import { checkInstaller, hashOf, type InstallerVerdict, type Refusal, refusalText } from './checkInstaller';
import { installerFolder, installerName, removeInstallers } from './installerFiles';
import { receiveInstaller, sizeOf } from './receiveInstaller';
import { returnMark } from './returnMark';
import { createSharedDownload, type Progress } from './sharedDownload';
import { holdInstaller, installsQuietly, startInstaller } from './startInstaller';
import { createUpdateMemory } from './updateMemory';
import type { UpdateSettings } from './updateSettings';

/** An installer that was checked, and the hash by which it is known again. */
interface Installer {
  file: string;
  version: string;
  hash: string;
}

export interface UpdateNeeds extends UpdateSettings {
  profile: string;
  runTool: RunTool;
  /** Aborted once somebody has started the program again, which waits for the end of this one. */
  awaited: AbortSignal;
}

/** Of the program, after its end: with a window, or ready for prints only. */
export type Return = 'seen' | 'unseen';

export type UpdateService = ReturnType<typeof createUpdateService>;

const journal = (level: JournalLevel, text: string) => note(level, 'mises à jour', text);
const frenchMessage = (error: unknown) => inFrench(reasonOf(error));

/** Asks for newer versions, receives their installers, and runs the one that is ready once the program has ended. */
export function createUpdateService({ server, publisher, profile, runTool, awaited }: UpdateNeeds) {
  const memory = createUpdateMemory(profile);
  let ready: Installer | undefined;
  /** What the user has asked for: now, and the program again afterwards, or once he closes it. */
  let wanted: 'now' | 'later' | undefined;
  /** Paths of the documents that come back. */
  let documents: Iterable<string> = [];
  const download = createSharedDownload<Installer>();

  async function checkUpdates(): Promise<UpdateCheck> {
    try {
      const check = await askForUpdate(server);
      const { current, latest } = check;
      journal(
        'INFO',
        check.upToDate === false ? `version ${latest} disponible (installée : ${current})` : `à jour (${current})`,
      );
      if (check.upToDate && !download.isRunning()) {
        // The server has taken it back.
        ready = undefined;
        await removeInstallers();
      }
      return check;
    } catch (error) {
      journal('AVERT', `vérification impossible : ${frenchMessage(error)}`);
      throw error;
    }
  }

  /** Joins the download that is under way, if there is one. */
  async function downloadUpdate(onProgress: Progress, checked?: UpdateCheck) {
    const { version } = await download.join(onProgress, async (signal, tell) => {
      const started = performance.now();
      const duration = () => formatDuration(performance.now() - started);
      try {
        ready = await obtainInstaller(checked ?? (await checkUpdates()), signal, tell);
        const { file, version } = ready;
        const size = formatSize(await sizeOf(file));
        journal('INFO', `installeur ${version} prêt : ${size} · ${duration()} · signature de ${publisher} vérifiée`);
        return ready;
      } catch (error) {
        journal('AVERT', `téléchargement non abouti après ${duration()} : ${frenchMessage(error)}`);
        throw error;
      }
    });
    return { version };
  }

  async function obtainInstaller(check: UpdateCheck, signal: AbortSignal, onProgress: Progress): Promise<Installer> {
    const offer = offerOf(check);
    if (!offer) throw new Error(t('Aucune nouvelle version à installer.'));
    const { version, url } = offer;
    if (ready?.version === version && (await sizeOf(ready.file))) return ready;

    const name = installerName(url, server);
    ready = undefined;
    await removeInstallers(name);
    const file = join(await installerFolder(), name);
    async function judge() {
      const judging = checkInstaller(runTool, file, { publisher, version }, signal);
      const [verdict, hash] = await Promise.all([judging, hashOf(file)]);
      return { ...verdict, hash };
    }

    let verdict = (await sizeOf(file)) ? await judge() : undefined;
    // The one that is there may be of another version.
    if (!verdict || (verdict.refused && verdict.refused !== 'unchecked')) {
      await receiveInstaller({ url, file, signal, onProgress, memory });
      verdict = await judge();
    }
    if (verdict.refused) throw await refuse(verdict.refused, verdict.reason, { file, version });
    memory.keep({ refused: undefined });
    return { file, version, hash: verdict.hash };
  }

  /** Gives a version up: only the user has it tried again. */
  async function refuse(refusal: Refusal, reason: string | undefined, { file, version }: Omit<Installer, 'hash'>) {
    ready = undefined;
    wanted = undefined;
    memory.keep({ refused: version });
    // An antivirus may hold it: then it is judged again before any use.
    if (refusal !== 'unchecked') await rm(file, { force: true }).catch(() => {});
    const message = refusalText(refusal, { publisher, version });
    logError({ source: t('mises à jour'), message, detail: reason });
    return new Error(message);
  }

  async function compareHash({ file, hash }: Installer): Promise<InstallerVerdict> {
    const present = await hashOf(file).catch(() => undefined);
    if (present === hash) return {};
    return present
      ? { refused: 'changed', reason: 'SHA-256 différent' }
      : { refused: 'unchecked', reason: `${file} introuvable` };
  }

  const isWaiting = async () => ready !== undefined && (wanted !== undefined || (await installsQuietly()));

  function announceReturn(version: string, documents?: readonly string[]) {
    try {
      returnMark(profile).announce(version, documents);
    } catch (error) {
      journal('AVERT', `retour non noté : ${reasonOf(error)}`);
    }
  }

  return {
    checkUpdates,
    downloadUpdate,
    /** Without anyone waiting for it. The journal has its failure. */
    prefetchUpdate(check: UpdateCheck) {
      const offer = offerOf(check);
      if (offer && offer.version !== memory.read().refused) void downloadUpdate(() => {}, check).catch(() => {});
    },
    cancelDownload: () => download.cancel(new Error(t('Téléchargement annulé.'))),

    /** The program comes back with these documents. Their paths are read at its end. */
    async requestRestart(open: Iterable<string> = []) {
      if (!ready) throw new Error(t('Aucune mise à jour téléchargée.'));
      const { refused, reason } = await compareHash(ready);
      if (refused) throw await refuse(refused, reason, ready);
      wanted = 'now';
      documents = open;
    },
    /** The user has kept a window open, and reads that the update comes when he closes it. */
    keepRunning() {
      wanted = 'later';
    },

    /** Whether the program may end for it although nobody has closed it. */
    isWaiting,

    /** At the very end. Tells how the program has to come back by itself; without a window if it `stayed` without one. */
    async installPendingUpdate(stayed = false): Promise<Return | undefined> {
      const asItWas = stayed ? 'unseen' : undefined;
      if (!ready || !(await isWaiting())) return asItWas;
      const installer = ready;
      const comesBack = wanted === 'now' ? 'seen' : asItWas;
      const { file, version } = installer;
      // Whoever starts it next, and whatever becomes of the update.
      if (comesBack === 'seen') announceReturn(version, [...documents]);
      function keep(reason: string) {
        journal('INFO', `installeur ${version} gardé ${reason}`);
        return undefined;
      }
      const release = await holdInstaller(file);
      let verdict: InstallerVerdict | undefined = { refused: 'unchecked', reason: `${file} absent ou occupé` };
      try {
        // Who opens the next document does not wait for the end of the check.
        if (release)
          verdict = await checkInstaller(runTool, file, { publisher, version }, awaited).catch(error => {
            if (!awaited.aborted) throw error;
            return undefined;
          });
        if (!verdict) return keep(`: ${awaited.reason.message}`);
        if (verdict.sessionEnds) return keep('pour la prochaine fermeture');
        if (verdict.refused === 'unchecked' && !wanted) {
          keep('pour la prochaine fermeture');
          return asItWas;
        }
        if (!verdict.refused) verdict = await compareHash(installer);
        if (!verdict.refused) {
          // A program that is being opened again would find its files replaced while it starts.
          if (awaited.aborted) return keep(`: ${awaited.reason.message}`);
          const after = comesBack ? 'puis relance du logiciel' : 'sans relance';
          journal('INFO', `installeur ${version} lancé à la fermeture (${after})`);
          if (comesBack === 'unseen') announceReturn(version);
          const failure = await startInstaller(file, comesBack !== undefined);
          if (failure) journal('AVERT', `mise à jour non lancée : ${failure.message}`);
          return failure && comesBack;
        }
      } finally {
        release?.();
      }
      await refuse(verdict.refused, verdict.reason, installer);
      return comesBack;
    },
  };
}
