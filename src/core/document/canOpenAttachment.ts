const types = (list: string): ReadonlySet<string> => new Set(list.trim().split(/\s+/));

/** Attachments that open in their program at a click. */
export const OPENABLE_ATTACHMENTS = types(`
  pdf doc docx odt rtf txt csv xls xlsx ods ppt pptx odp jpg jpeg png gif bmp tif tiff webp xml eml msg mp3 mp4 wav
  zip
`);

/** Programs, scripts, shortcuts, installers, disk images, macro documents, certificates: no user setting lets them open. */
export const BLOCKED_ATTACHMENTS = types(`
  exe com scr pif bat cmd msi msp mst msu msix msixbundle appx appxbundle appinstaller application appref-ms gadget
  cpl vsto oxt ppkg dll ocx sys drv inf reg scf lnk url website rdp js mjs cjs jse vbs vbe wsf wsh wsc ws ps1 ps1xml ps2
  psc1 psm1 psd1 hta htm html shtml xht xhtml mht mhtml svg chm hlp jar jnlp py pyw pyc pyo pyz pyzw pl rb rbw sh bash
  msc mde mda accde accda accdr iso img vhd vhdx udf settingcontent-ms search-ms searchconnector-ms library-ms diagcab
  theme themepack deskthemepack xll xla xlam ppa ppam docm dotm xlsm xltm pptm potm ppsm sldm one onepkg xbap crt cer
  der p7b sct shb shs desktop appimage run csh ksh zsh fish deb rpm
`);

/** In lower case, without its dot; empty when there is none. */
export const extensionOf = (name: string) => /\.([^./\\]*)$/.exec(name)?.[1]?.toLowerCase() ?? '';

export const isBlockedType = (extension: string) => BLOCKED_ATTACHMENTS.has(extension.toLowerCase());

/** Whether a file of this name may open in its program; `added` holds the extensions that the user allows besides. */
export function canOpenAttachment(name: string, added: readonly string[] = []): boolean {
  const extension = extensionOf(name);
  if (!extension || name.includes('\0') || isBlockedType(extension)) return false;
  return OPENABLE_ATTACHMENTS.has(extension) || added.includes(extension);
}

/** The extensions that the user has typed, such as "dwg, *.dxf", without those that open anyway. */
export function parseExtraTypes(text: string): { types: string[]; refused: string[] } {
  const pieces = text.split(/[\s,;]+/).map(piece => piece.replace(/^\*?\./, '').toLowerCase());
  const typed = [...new Set(pieces)].filter(type => /^[a-z\d][\w-]{0,15}$/.test(type));
  return {
    types: typed.filter(type => !isBlockedType(type) && !OPENABLE_ATTACHMENTS.has(type)),
    refused: typed.filter(isBlockedType),
  };
}
