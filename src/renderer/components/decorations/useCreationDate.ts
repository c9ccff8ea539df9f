import { useEffect, useState } from 'react';
import { type HeaderFooterSettings, templatesOf } from '../../../core/decorations/headerFooter';
import { parsePdfDate } from '../../../core/pdf/dates';
import { documentState } from '../../state/document/document';
import { useSlice } from '../../window/hooks';
import { whenFound } from '../kit/whenFound';

/** What a save writes for {created}: the date of the document's first file. It is only read where a text has it. */
export function useCreationDate(settings: HeaderFooterSettings | null): Date | undefined {
  const isWanted = !!settings && templatesOf(settings).some(template => template.includes('{created}'));
  const pdf = useSlice(documentState, ({ sources }) => (isWanted ? sources[0]?.pdf : undefined));
  const [created, setCreated] = useState<Date>();
  useEffect(
    () =>
      // A damaged file says nothing.
      pdf &&
      whenFound(pdf.getMetadata(), ({ info }) => {
        const text: unknown = Reflect.get(info, 'CreationDate');
        setCreated(typeof text === 'string' ? parsePdfDate(text) : undefined);
      }),
    [pdf],
  );
  return created;
}
