import type { FormWidget } from '../../../../core/forms/formWidget';
import type { PageFrame } from '../../kit/pageFrame';

export function AnswerPictures(_: { frame: PageFrame; widgets: readonly FormWidget[] }) {
  return null;
}
