import { shownDate } from '../../kit/shownDate';

/** "?" for what is no date. */
export const shownDay = (date: string) => shownDate(date, 'day') ?? '?';
