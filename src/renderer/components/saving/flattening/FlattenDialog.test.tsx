import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { DEFAULT_FLATTEN } from '../../../../core/flattening/flattenChoice';
import { loadFlattenChoice } from '../../../state/files/flattening';
import { FlattenDialog } from './FlattenDialog';

test('the choice is kept for the next copy once it is used, and one of nothing can’t be', () => {
  const onApply = vi.fn();
  const open = () => draw(playWindow().app, <FlattenDialog onApply={onApply} onClose={() => {}} />);
  const press = (host: HTMLElement, ...words: string[]) => {
    for (const word of words)
      [...host.querySelectorAll<HTMLElement>('label, button')]
        .find(({ textContent }) => textContent?.startsWith(word))
        ?.click();
  };
  const comments = ['Notes', 'Surlignages', 'Formes', 'Zones', 'Tampons', 'Pièces'];

  const first = open();
  press(first, ...comments, 'Champs', 'Enregistrer');
  expect(onApply).not.toHaveBeenCalled();
  press(first, 'Tampons', 'Notes', 'Annuler');
  expect(loadFlattenChoice()).toEqual(DEFAULT_FLATTEN);
  press(first, 'Fusionner', 'Enregistrer');
  const chosen = { comments: ['stamps', 'notes'], fields: false, layers: true };
  expect([onApply.mock.lastCall, loadFlattenChoice()]).toEqual([[chosen], chosen]);

  press(open(), 'Enregistrer');
  expect(onApply).toHaveBeenLastCalledWith(chosen);
});
