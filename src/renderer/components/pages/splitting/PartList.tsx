/*
 * Previews the files of a split as a short list, each with its folders, name and pages.
 */
import './PartList.css';
import { pagesText, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { t } from '../../../i18n';

const MOST_SHOWN = 6;

/** The first of the files that will be made. */
export function PartList({ parts }: { parts: readonly SplitPart[] }) {
  // Zero or negative when all parts fit, and then no last line is drawn. Of 8 parts, 6 are listed
  // and 2 counted.
  const others = parts.length - MOST_SHOWN;
  return (
    <ul className="part-list">
      {parts.slice(0, MOST_SHOWN).map(part => (
        <li key={`${part.folder}/${part.name}`}>
          {[...(part.folder ? part.folder.split('/') : []), part.name].join(' › ')} — {pagesText(part)}
        </li>
      ))}
      {others > 0 && <li>{t('… et {others} autre(s)', { others })}</li>}
    </ul>
  );
}
