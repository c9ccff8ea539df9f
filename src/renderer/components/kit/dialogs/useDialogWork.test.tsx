import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { Dialog } from './Dialog';
import { useDialogWork, WorkFields } from './useDialogWork';

function Pieces({ chosen }: { chosen: Promise<void> }) {
  const work = useDialogWork('enveloppe', () => {});
  const add = () =>
    work.start(async () => {
      (document.activeElement as HTMLElement).blur();
      await chosen;
    });
  return (
    <Dialog title="Enveloppe" onClose={() => {}} work={work}>
      <WorkFields work={work}>
        <button type="button" onClick={add}>
          Ajouter
        </button>
      </WorkFields>
    </Dialog>
  );
}

test('a button that had files chosen has the focus back, though the file dialog took it', async () => {
  let choose = () => {};
  const chosen = new Promise<void>(resolve => {
    choose = resolve;
  });
  const box = draw(playWindow([]).app, <Pieces chosen={chosen} />);
  const fields = box.querySelector('.work-fields');
  const button = fields?.querySelector('button');
  button?.focus();
  button?.click();
  await vi.waitFor(() => expect(fields?.hasAttribute('inert')).toBe(true));
  expect(document.activeElement).toBe(document.body);
  choose();
  await vi.waitFor(() => expect(document.activeElement).toBe(button));
});
