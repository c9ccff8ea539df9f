// Installs what the checks need; `npm test` then runs them.
import { havePackages, haveTools, TO_TEST } from './prepare.mjs';
import { TO_RUN } from './windows/places.mjs';

haveTools(TO_TEST);
// Without them the tests for Windows are skipped.
haveTools(TO_RUN, false);
havePackages();
console.log('The whole run takes about fourteen minutes, and several times as long on a busy computer.');
