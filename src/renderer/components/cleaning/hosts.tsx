import { cleaningUi } from '../../state/cleaning';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

const CleaningHost = lateDialog(() => import('./CleaningHost'));
const CleaningQuestion = lateDialog(() => import('./CleaningQuestion'));

const CopyQuestion = lateDialog(() => import('./CopyQuestion'));

export function ChoosingHost() {
  const { choosing } = useSlice(cleaningUi);
  return choosing && <CleaningHost {...choosing} />;
}

export function QuestionHost() {
  const { question } = useSlice(cleaningUi);
  return question && <CleaningQuestion about="question" occasion={question} />;
}

export function OfferHost() {
  const { offer } = useSlice(cleaningUi);
  return offer && <CleaningQuestion about="offer" occasion={offer} />;
}

export function CopyHost() {
  const { copy } = useSlice(cleaningUi);
  return copy && <CopyQuestion copy={copy} />;
}
