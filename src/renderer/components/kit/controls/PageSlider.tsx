import { t } from '../../../i18n';

interface PageSliderProps {
  count: number;
  /** From 1. */
  page: number;
  onPage(page: number): void;
}

/** The way to the other pages of a preview. */
export const PageSlider = ({ count, page, onPage }: PageSliderProps) => (
  <input
    type="range"
    aria-label={t('Page de l’aperçu')}
    min={1}
    max={count}
    value={page}
    disabled={count < 2}
    // To look at a page changes nothing in the dialog that a click beside it could lose.
    onInput={event => event.stopPropagation()}
    onChange={({ target }) => onPage(Number(target.value))}
  />
);
