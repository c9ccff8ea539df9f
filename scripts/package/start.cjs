// Within « Ostrel PDF.exe »: runs the core beside it, or the program that calls Windows for the core, and no other script.
const { existsSync } = require('node:fs');
const { createRequire } = require('node:module');
const { dirname, join } = require('node:path');
const { getAsset } = require('node:sea');

/** The exit code of a core that could not say why it doesn't start: see src/main/index.ts. */
const UNTOLD = 70;

// An installer that was stopped while it repaired this very version has left the new folder beside.
const folder = join(dirname(process.execPath), getAsset('version', 'utf8'));
const core = join(existsSync(folder) ? folder : `${folder}.new`, 'dist/main/index.js');
const load = createRequire(core);

if (process.argv[2] === '--outil') {
  // In the place of the script's name, where Node.js repeats that of the program.
  process.argv.splice(1, 1);
  load('./outils.js');
} else {
  // It was repeated as it was typed.
  process.argv[1] = process.execPath;
  // A library that is loaded later may be missing, and with it all by which the core could say so.
  process.once('exit', code => code === UNTOLD && tellDamage(''));
  try {
    load(core);
  } catch (error) {
    tellDamage(error);
  }
}

/** An antivirus has taken a file, perhaps. Nothing of the program can say so any more, but the editor of Windows. */
function tellDamage(/** @type {unknown} */ error) {
  const { spawn } = require('node:child_process');
  const { writeFileSync } = require('node:fs');
  const { tmpdir } = require('node:os');
  const note = join(tmpdir(), 'Ostrel PDF.txt');
  const lines = [
    'Ostrel PDF est incomplet. Installez-le à nouveau.',
    'Ostrel PDF is incomplete. Please install it again.',
    'Ostrel PDF ist unvollständig. Bitte installieren Sie es erneut.',
    'Ostrel PDF está incompleto. Vuelva a instalarlo.',
    '',
    String(error),
  ];
  writeFileSync(note, `\ufeff${lines.join('\r\n')}`);
  spawn(join(process.env.SystemRoot ?? '', 'notepad.exe'), [note], { detached: true, stdio: 'ignore' }).unref();
}
