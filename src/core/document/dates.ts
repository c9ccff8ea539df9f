/** The choices for the dates of a header or footer, each with the sample that stands for it. */
export const DATE_FORMATS = [
  { id: 'dd/mm/yyyy', sample: '05/11/2026' },
  { id: 'dd/mm/yy', sample: '05/11/26' },
  { id: 'd mmmm yyyy', sample: '5 novembre 2026' },
  { id: 'dddd d mmmm yyyy', sample: 'jeudi 5 novembre 2026' },
  { id: 'yyyy-mm-dd', sample: '2026-11-05' },
  { id: 'dd.mm.yyyy', sample: '05.11.2026' },
] as const;
export type DateFormat = (typeof DATE_FORMATS)[number]['id'];

// French in every language of the interface, like the samples.
const MONTHS = 'janvier février mars avril mai juin juillet août septembre octobre novembre décembre'.split(' ');
const DAYS = 'dimanche lundi mardi mercredi jeudi vendredi samedi'.split(' ');

/** In local time. A format that is none of ours, as a file may hold, counts as "dd/mm/yyyy". */
export function formatDate(date: Date, format?: DateFormat): string {
  const dd = String(date.getDate()).padStart(2, '0');
  const mm = String(date.getMonth() + 1).padStart(2, '0');
  const yyyy = String(date.getFullYear()).padStart(4, '0');
  const inWords = `${date.getDate()} ${MONTHS[date.getMonth()]} ${yyyy}`;
  switch (format) {
    case 'dd/mm/yy':
      return `${dd}/${mm}/${yyyy.slice(2)}`;
    case 'd mmmm yyyy':
      return inWords;
    case 'dddd d mmmm yyyy':
      return `${DAYS[date.getDay()]} ${inWords}`;
    case 'yyyy-mm-dd':
      return `${yyyy}-${mm}-${dd}`;
    case 'dd.mm.yyyy':
      return `${dd}.${mm}.${yyyy}`;
    default:
      return `${dd}/${mm}/${yyyy}`;
  }
}
