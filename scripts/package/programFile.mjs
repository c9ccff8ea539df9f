// Makes « Ostrel PDF.exe » of node.exe: one process, with the program's icon, name and version, and no console window.
import { copyFileSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit';
import { project } from '../windows/places.mjs';
import { must } from './fetchPackages.mjs';
import { haveMoreThreads } from './moreThreads.mjs';

/** Windows looks for it first where it has none of its own language. */
const ENGLISH = { lang: 0x409, codepage: 1200 };
const PROGRAM_OF_WINDOWS = { fileOS: 0x40004, fileType: 1 };
const WITHOUT_CONSOLE = 2;
const DATA = 10;
const VERSION = 16;
const MANIFEST = 24;
/** Controls of today and sharp letters in its messages, and paths of any length. */
const WANTED_OF_WINDOWS = `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<assembly xmlns="urn:schemas-microsoft-com:asm.v1" manifestVersion="1.0">
  <trustInfo xmlns="urn:schemas-microsoft-com:asm.v3">
    <security><requestedPrivileges><requestedExecutionLevel level="asInvoker" uiAccess="false"/></requestedPrivileges></security>
  </trustInfo>
  <compatibility xmlns="urn:schemas-microsoft-com:compatibility.v1">
    <application><supportedOS Id="{8e0f7a12-bfb3-4fe8-b9a5-48fd50a15a9a}"/></application>
  </compatibility>
  <dependency>
    <dependentAssembly>
      <assemblyIdentity type="win32" name="Microsoft.Windows.Common-Controls" version="6.0.0.0"
        processorArchitecture="*" publicKeyToken="6595b64144ccf1df" language="*"/>
    </dependentAssembly>
  </dependency>
  <application xmlns="urn:schemas-microsoft-com:asm.v3">
    <windowsSettings>
      <dpiAware xmlns="http://schemas.microsoft.com/SMI/2005/WindowsSettings">true/pm</dpiAware>
      <dpiAwareness xmlns="http://schemas.microsoft.com/SMI/2016/WindowsSettings">PerMonitorV2, PerMonitor</dpiAwareness>
      <longPathAware xmlns="http://schemas.microsoft.com/SMI/2016/WindowsSettings">true</longPathAware>
    </windowsSettings>
  </application>
</assembly>`;
/** Node.js looks for a script within itself once the figure after this mark is 1. */
const FUSE = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:';

/**
 * @param {string} node Path of node.exe.
 * @param {string} output
 * @param {string} version
 * @param {Record<string, string | undefined>} settings Of the maker, which `settings` of `src/main/programFile.ts` reads.
 * @param {string} here A Node.js of the same version that runs on this computer.
 */
export function makeProgramFile(node, output, version, settings, here = process.execPath) {
  const program = NtExecutable.from(readFileSync(node), { ignoreCert: true });
  haveMoreThreads(program);
  program.newHeader.optionalHeader.subsystem = WITHOUT_CONSOLE;
  const resources = NtExecutableResource.from(program);
  const icon = Data.IconFile.from(iconFile());
  for (const { id, lang } of Resource.IconGroupEntry.fromEntries(resources.entries))
    Resource.IconGroupEntry.replaceIconsForResource(
      resources.entries,
      id,
      lang,
      icon.icons.map(({ data }) => data),
    );
  resources.entries = resources.entries.filter(({ type }) => type !== VERSION && type !== MANIFEST);
  const manifest = new Uint8Array(Buffer.from(WANTED_OF_WINDOWS)).buffer;
  resources.entries.push({ type: MANIFEST, id: 1, lang: ENGLISH.lang, codepage: 0, bin: manifest });
  const facts = Resource.VersionInfo.createEmpty();
  facts.lang = ENGLISH.lang;
  Object.assign(facts.fixedInfo, PROGRAM_OF_WINDOWS);
  facts.setFileVersion(version);
  facts.setProductVersion(version);
  facts.setStringValues(ENGLISH, {
    ProductName: 'Ostrel PDF',
    FileDescription: 'Ostrel PDF',
    ProductVersion: version,
    FileVersion: version,
    // Rules of a company for what may run (AppLocker) go by it and the signature.
    OriginalFilename: 'Ostrel PDF.exe',
    ...(settings.OSTREL_PUBLISHER && { CompanyName: settings.OSTREL_PUBLISHER }),
  });
  facts.outputToResourceEntries(resources.entries);
  const bin = scriptWithin(version, settings, here);
  resources.entries.push({ type: DATA, id: 'NODE_SEA_BLOB', lang: 0, codepage: 0, bin });
  resources.outputResource(program);

  const made = Buffer.from(program.generate());
  made.write('1', made.indexOf(`${FUSE}0`) + FUSE.length);
  writeFileSync(output, made);
}

/** @param {string} version @param {Record<string, string | undefined>} settings @param {string} node */
function scriptWithin(version, settings, node) {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-program-'));
  try {
    // Its path becomes part of the program: here it is the same on each computer.
    copyFileSync(join(import.meta.dirname, 'start.cjs'), join(folder, 'start.cjs'));
    writeFileSync(join(folder, 'version'), version);
    writeFileSync(join(folder, 'settings.json'), JSON.stringify(settings));
    const plan = {
      main: 'start.cjs',
      assets: { settings: 'settings.json', version: 'version' },
      output: 'start.blob',
      disableExperimentalSEAWarning: true,
    };
    writeFileSync(join(folder, 'plan.json'), JSON.stringify(plan));
    must(node, ['--experimental-sea-config', 'plan.json'], folder);
    return new Uint8Array(readFileSync(join(folder, 'start.blob'))).buffer;
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** The program's pictures in one file, as Windows wants an icon. */
export function iconFile() {
  const folder = join(project, 'src/renderer/public');
  const names = readdirSync(folder).filter(name => /^icon-\d+\.png$/.test(name));
  const pictures = names.map(name => readFileSync(join(folder, name)));
  let offset = 6 + 16 * pictures.length;
  const head = Buffer.from([0, 0, 1, 0, pictures.length, 0]);
  const entries = pictures.map((picture, at) => {
    const entry = Buffer.alloc(16);
    const size = Number(/\d+/.exec(names[at] ?? '')) & 0xff; // 0 stands for 256
    entry.set([size, size, 0, 0, 1, 0, 32, 0]);
    entry.writeUInt32LE(picture.length, 8);
    entry.writeUInt32LE(offset, 12);
    offset += picture.length;
    return entry;
  });
  return Buffer.concat([head, ...entries, ...pictures]);
}
