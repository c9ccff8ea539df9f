import type { OfficeKind } from '../../../../core/office/officeKind';
import type { Command } from '../command';
import { toPdf } from '../office/toPdf';
import { withOffice } from '../office/watchOffice';

const run: Command = ({ option, write }) => {
  const order = {
    kind: option('--type') as OfficeKind,
    input: option('--entree'),
    output: option('--sortie'),
    comments: option('--commentaires') === '1',
    bookmarks: Number(option('--signets')),
    docx: option('--docx'),
  };
  return withOffice(
    order.kind,
    () => write('@pret'),
    office => toPdf(order, office),
  );
};
export default run;
