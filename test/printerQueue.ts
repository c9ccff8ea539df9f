import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { vi } from 'vitest';
import { changeRegistry } from './windowsRegistry';

const PAPERS = { A4: [595, 842], A3: [842, 1191] };
const TRAYS = { Upper: 'Bac 1', Lower: 'Bac à en-tête' };

/** A PostScript printer with two trays and both sides, which can be told any size of paper. */
function driver() {
  const option = (name: string, usual: string, values: Record<string, string>) => `
*OpenUI *${name}/${name}: PickOne
*OrderDependency: 10 AnySetup *${name}
*Default${name}: ${usual}
${Object.entries(values)
  .map(([value, code]) => `*${name} ${value}: "<<${code}>>setpagedevice"\n`)
  .join('')}*CloseUI: *${name}
`;
  const papers = Object.entries(PAPERS);
  const sizes = Object.fromEntries(papers.map(([name, size]) => [`${name}/${name}`, `/PageSize[${size.join(' ')}]`]));
  const trays = Object.entries(TRAYS).map(([name, label], at) => [`${name}/${label}`, `/MediaPosition ${at}`]);
  return `*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "ESSAI.PPD"
*Manufacturer: "Essai"
*Product: "(Essai)"
*ModelName: "Essai"
*ShortNickName: "Essai"
*NickName: "Essai"
*PSVersion: "(3010.000) 0"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultColorSpace: RGB
*DefaultResolution: 300dpi
*cupsFilter: "application/postscript 0 -"
*cupsFilter: "application/vnd.cups-command 0 -"
${option('PageSize', 'A4', sizes)}${option('PageRegion', 'A4', sizes)}
*DefaultImageableArea: A4
*DefaultPaperDimension: A4
${papers.map(([name, [x = 0, y = 0]]) => `*ImageableArea ${name}: "12 12 ${x - 12} ${y - 12}"\n*PaperDimension ${name}: "${x} ${y}"\n`).join('')}
${option('InputSlot', 'Upper', Object.fromEntries(trays))}
${option('Duplex', 'None', { 'None/Off': '/Duplex false', 'DuplexNoTumble/Long': '/Duplex true/Tumble false', 'DuplexTumble/Short': '/Duplex true/Tumble true' })}
*DefaultFont: Courier
*Font Courier: Standard "(002.004S)" Standard ROM
`;
}

/**
 * Gives the Windows of `npm run windows` the printer « Accueil », which keeps what it gets.
 * `prints` takes it, as PostScript files.
 */
export async function startPrinters() {
  const { CUPS_SERVER: socket = '' } = process.env;
  // A run that was stopped may have left it as a printer that makes files, and asks for their names.
  changeRegistry({ 'HKEY_LOCAL_MACHINE\\System\\CurrentControlSet\\Control\\Print\\Printers\\Accueil': null });
  // The server of Linux reads its paths from files.
  const linuxFolder = mkdtempSync(`Z:${socket}-`).slice(2);
  const folder = `Z:${linuxFolder}`;
  for (const name of ['spool', 'state', 'cache', 'temp', 'ppd']) mkdirSync(join(folder, name));
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  write(
    'files.conf',
    `ServerRoot ${linuxFolder}
RequestRoot ${linuxFolder}/spool
StateDir ${linuxFolder}/state
CacheDir ${linuxFolder}/cache
TempDir ${linuxFolder}/temp
Printcap ${linuxFolder}/printcap
AccessLog ${linuxFolder}/log
ErrorLog ${linuxFolder}/log
PageLog ${linuxFolder}/log
`,
  );
  write('server.conf', `Listen ${socket}\nBrowsing No\n`);
  write(
    'printers.conf',
    `<DefaultPrinter Accueil>
DeviceURI file:///dev/null
State Stopped
Accepting Yes
</DefaultPrinter>
`,
  );
  writeFileSync(join(folder, 'ppd/Accueil.ppd'), driver(), 'latin1');

  const server = spawn('cupsd', ['-f', '-c', `${folder}/server.conf`, '-s', `${folder}/files.conf`], {
    stdio: 'ignore',
  });
  // The socket is no file that Windows could be asked for.
  const isThere = () => readdirSync(`Z:${dirname(socket)}`).includes(basename(socket));
  await vi.waitUntil(isThere);

  const spool = join(folder, 'spool');
  return {
    /** The prints since the last call. */
    takePrints() {
      const names = readdirSync(spool)
        .filter(name => /^d\d/.test(name))
        .sort();
      return names.map(name => {
        const text = readFileSync(join(spool, name), 'latin1');
        rmSync(join(spool, name));
        return text;
      });
    },
    async end() {
      server.kill();
      await vi.waitUntil(() => !isThere());
      // Its last words are still to come.
      await vi.waitFor(() => {
        rmSync(folder, { recursive: true, force: true });
        if (existsSync(folder)) throw new Error('The server still writes.');
      });
    },
  };
}
