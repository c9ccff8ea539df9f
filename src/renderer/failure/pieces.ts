// What the pages that tell of a failure are made of. They do without React and the window, which may be what has failed.
import './failure.css';
import type { Desktop } from '../../bridge/contract';
import type { ReportOrigin } from '../../bridge/journal';
import { SUPPORT_EMAIL as address } from '../../shared/support';
import { t } from '../i18n';

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
) {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...children);
  return made;
}

export const buttonRow = (...buttons: HTMLElement[]) => element('div', { className: 'failure-buttons' }, ...buttons);

export const failurePage = (...content: HTMLElement[]) =>
  element('div', { className: 'failure' }, element('header', {}, 'Ostrel PDF'), element('main', {}, ...content));

/** Buttons with the line in which each says how it went. */
export function supportButtons(desktop: Desktop, origin: ReportOrigin) {
  const note = element('p', { role: 'status' });
  const button = (label: string, act: () => unknown) =>
    element(
      'button',
      {
        type: 'button',
        onclick: async () => {
          try {
            const said = await act();
            note.textContent = typeof said === 'string' ? said : '';
          } catch (error) {
            note.textContent = (error as Error).message;
          }
        },
      },
      label,
    );

  const folder = button(t('Ouvrir le dossier du journal'), desktop.openJournalFolder);
  const copy = button(t('Copier l’adresse'), async () => {
    await navigator.clipboard.writeText(address);
    return t('Adresse copiée : {address}', { address });
  });
  const report = button(t('Enregistrer le rapport…'), async () => {
    const path = await desktop.saveReport(origin);
    return path && t('Rapport enregistré : {path}. Envoyez ce fichier à {address}.', { path, address });
  });
  return { note, button, report, row: buttonRow(folder, copy, report) };
}
