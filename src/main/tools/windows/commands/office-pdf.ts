import type { OfficeKind } from '../../../../core/office/officeKind';
import { automate } from '../calls/automation';
import type { Command } from '../command';
import { toPdf } from '../office/toPdf';
import { watchOffice } from '../office/watchOffice';

const run: Command = ({ option }) =>
  automate(create =>
    toPdf(
      {
        kind: option('--type') as OfficeKind,
        input: option('--entree'),
        output: option('--sortie'),
        comments: option('--commentaires') === '1',
        bookmarks: Number(option('--signets')),
        docx: option('--docx'),
      },
      { create, watch: watchOffice },
    ),
  );
export default run;
