import { t } from '../../i18n';
import { type DocumentSource, editableDoc } from '../opening/source';

export const damagedNotice = ({ name }: DocumentSource) =>
  t('« {name} » est endommagé : ses pages peuvent être lues, mais pas enregistrées.', { name });

/** Fails when a document could not be saved any more with pages of these files, which have just been opened. */
export async function requireJoinable(sources: readonly DocumentSource[]) {
  for (const [fileIndex, source] of sources.entries()) {
    if (source.damaged) throw new Error(damagedNotice(source));
    if (!source.hasXfa) continue;
    const { refuseXfa } = await import('../../../core/forms/file/rebuildAcroForm');
    try {
      refuseXfa(await editableDoc(source));
    } catch (error) {
      throw Object.assign(error as Error, { fileIndex });
    }
  }
}
