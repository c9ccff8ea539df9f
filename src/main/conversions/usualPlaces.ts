/** Where programs lie that are not on the PATH, outside Windows. */
export const USUAL_PLACES = {
  soffice: [
    '/usr/lib/libreoffice/program/soffice',
    '/opt/libreoffice/program/soffice',
    '/snap/bin/libreoffice',
    '/Applications/LibreOffice.app/Contents/MacOS/soffice',
  ],
  gs: ['/usr/bin/gs', '/usr/local/bin/gs', '/opt/homebrew/bin/gs'],
};
