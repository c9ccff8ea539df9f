import { expect, test } from 'vitest';
import { COMMAND_IDS, COMMANDS } from '../../commands';
import { searchCommands } from './searchCommands';

test('labels that begin with the word come first, the shorter before the longer, and descriptions last', () => {
  expect(searchCommands('enregistrer', 3)).toEqual(['save', 'saveAs', 'saveRevision']);
  expect(searchCommands('ZOOM')).toEqual(['zoomToDialog', 'zoomIn', 'zoomOut', 'saveInitialView', 'newWindow']);
  expect(searchCommands('ecran plein')).toEqual(['fullScreen', 'readingMode']);
  expect([searchCommands('  '), searchCommands('page').length]).toEqual([[], 8]);
});

test('a name typed whole comes first, whatever else begins with its first word', () => {
  const labelOf = (id: keyof typeof COMMANDS | undefined) => id && COMMANDS[id].label;
  const others = COMMAND_IDS.filter(id => labelOf(searchCommands(COMMANDS[id].label)[0]) !== labelOf(id));
  // Not offered where Windows has no search of its own.
  expect(others).toEqual(['windowsSearch']);
});

test.each([
  ['scinder', 'splitDocument'],
  ['fractionner', 'splitDocument'],
  ['numéro de page', 'headerFooter'],
  ['signer', 'manageSignatures'],
])('« %s » also finds a command that is called otherwise', (words, id) => {
  expect(searchCommands(words)).toContain(id);
});

test.each([
  ['Importer des commentaires', 'importComments'],
  ["vérifier l'orthographe", 'spellCheck'],
  ['piéces jointes', 'attachFile'],
  ['anonymisation', 'searchRedact'],
  ['mettre en noir et blanc', 'exportGray'],
  ['mettre en PDF', 'fromFile'],
  ['éditeur avancé', 'advancedEdit'],
  ['ajouter une page', 'insertBlank'],
  ['signer un document', 'digitalSign'],
  ['bonjour le monde', undefined],
])('« %s » finds first the command that has these words in other forms, if any', (phrase, id) => {
  expect(searchCommands(phrase)[0]).toBe(id);
});
