/*
 * Registers two commands that open one dialog by writing which of them was asked into the
 * wordPerfectUi slice.
 */
import { wordPerfectUi } from '../../../state/exports/wordPerfect';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/lateDialog';

const WordPerfectHost = lateDialog(() => import('./WordPerfectHost'));

/**
 * Follows the slice: the host is drawn only while open is set, and until then its module is not
 * asked for here.
 */
const OpenHost = () => useSlice(wordPerfectUi).open && <WordPerfectHost />;

/** The document as an RTF or WordPerfect file. */
export const wordPerfectFeature: Feature = {
  commands: {
    exportWordPerfect: app => app.set(wordPerfectUi, { open: 'wordPerfect' }),
    exportRtf: app => app.set(wordPerfectUi, { open: 'rtf' }),
  },
  dialogs: { wordPerfect: OpenHost },
};
