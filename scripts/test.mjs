// Installs what the checks need; `npm test` then runs them.
import { havePackages, haveTools, TO_TEST } from './prepare.mjs';

haveTools(TO_TEST);
havePackages();
console.log('The whole run takes about twelve minutes, and several times as long on a busy computer.');
