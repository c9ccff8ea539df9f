const types = (list: string): ReadonlySet<string> => new Set(list.trim().split(/\s+/));

/** Attachments that open in their program at a click. */
export const OPENABLE_ATTACHMENTS = types(`
  pdf doc docx odt rtf txt csv xls xlsx ods ppt pptx odp jpg jpeg png gif bmp tif tiff webp xml eml msg mp3 mp4 wav
  zip
`);

/** Programs, scripts, shortcuts, installers, disk images, macro documents, certificates: no user setting lets them open. */
export const BLOCKED_ATTACHMENTS = types(`
  exe com scr pif bat cmd msi msp mst msix msixbundle appx appxbundle appinstaller application appref-ms gadget cpl
  dll ocx sys drv inf reg scf lnk url website js jse vbs vbe wsf wsh wsc ws ps1 ps1xml ps2 psc1 psm1 psd1 hta htm html
  mht mhtml svg chm hlp jar jnlp py pyw pl rb sh bash msc mde mda accde iso img vhd vhdx udf settingcontent-ms
  search-ms library-ms diagcab xll xlam ppam docm dotm xlsm xltm pptm potm sldm one onepkg xbap crt cer der p7b sct
  shb shs desktop
`);

/** Whether a file of this name may open in its program; `added` holds the extensions that the user allows besides. */
export function canOpenAttachment(name: string, added: readonly string[]): boolean {
  const dot = name.lastIndexOf('.');
  const extension = name.slice(dot + 1).toLowerCase();
  if (dot < 0 || !extension || name.includes('\0') || BLOCKED_ATTACHMENTS.has(extension)) return false;
  return OPENABLE_ATTACHMENTS.has(extension) || added.includes(extension);
}
