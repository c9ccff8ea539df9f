// npm start -- rapport.pdf
import { build, haveTools, TO_START } from './prepare.mjs';

haveTools(TO_START);
build();

// npm runs scripts in the program's folder; the paths given count from where the user is.
process.chdir(process.env.INIT_CWD ?? '.');
const core = new URL('../dist/main/index.js', import.meta.url);
await import(core.href);
