import { totalRotation } from '../../../../core/geometry/pageSize';
import { visualSize } from '../../../../core/geometry/viewGeometry';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { selectedZone } from '../../../state/redaction/redaction';
import { redactionDialogs } from '../../../state/redaction/redactionDialogs';
import { redactionStyleOf } from '../../../state/redaction/redactionStyle';
import { selection } from '../../../state/selection';
import { viewPosition } from '../../../state/viewer/viewer';
import { useAppWindow } from '../../../window/hooks';
import { saveMade } from '../../files/saving/writeMade';
import { RedactionStyleDialog } from './RedactionStyleDialog';
import { RedactPagesDialog } from './RedactPagesDialog';
import { applyRedactionStyle, applyRedactPages, sizeOfPage } from './redactionActions';

export function RedactionStyleHost() {
  const app = useAppWindow();
  const selected = app.get(selectedZone);
  const size = selected && sizeOfPage(app, selected.page);
  const filter = { name: t('Jeux de codes'), extensions: ['json'] };
  return (
    <RedactionStyleDialog
      style={redactionStyleOf(app.get(documentState).extras)}
      zone={
        selected && {
          text: selected.page.redactionTexts?.[selected.index] ?? '',
          note: selected.page.redactionNotes?.[selected.index] ?? { author: '', created: '' },
          look: selected.page.redactionLooks?.[selected.index] ?? null,
          size: visualSize(selected.rect, size ? totalRotation(size, selected.page.rotation) : 0),
        }
      }
      onApply={(style, zone) => applyRedactionStyle(app, style, zone)}
      onImport={async () => {
        const [file] = await app.platform.pickFiles(t('Jeux de codes de biffure'), [filter], false);
        return file ? new TextDecoder().decode(file.bytes) : null;
      }}
      onExport={sets =>
        saveMade(app, new TextEncoder().encode(JSON.stringify(sets, null, 2)), t('Codes de biffure.json'), filter)
      }
      onClose={() => app.set(redactionDialogs, { open: null })}
    />
  );
}

export function RedactPagesHost() {
  const app = useAppWindow();
  const { pages } = app.get(documentState);
  const chosen = app.get(selection).pages;
  const zone = app.get(selectedZone);
  const close = () => app.set(redactionDialogs, { open: null });
  return (
    <RedactPagesDialog
      pageCount={pages.length}
      current={app.get(viewPosition).current}
      selectedPages={pages.flatMap(({ id }, index) => (chosen.has(id) ? index + 1 : []))}
      zonePage={zone && pages.indexOf(zone.page)}
      onApply={choice => {
        close();
        applyRedactPages(app, choice);
      }}
      onClose={close}
    />
  );
}
