import { useEffect, useState } from 'react';
import { parsePdfDate } from '../../../core/pdf/dates';
import { documentState } from '../../state/document';
import { useSlice } from '../../window/hooks';

/** What a save writes for {created}: the date of the document's first file. It is only read where it is wanted. */
export function useCreationDate(isWanted: boolean): Date | undefined {
  const pdf = useSlice(documentState, ({ sources }) => (isWanted ? sources[0]?.pdf : undefined));
  const [created, setCreated] = useState<Date>();
  useEffect(() => {
    let isOver = false;
    const take = (text: unknown) => isOver || setCreated(typeof text === 'string' ? parsePdfDate(text) : undefined);
    pdf?.getMetadata().then(
      ({ info }) => take(Reflect.get(info, 'CreationDate')),
      () => {}, // a damaged file says nothing
    );
    return () => {
      isOver = true;
    };
  }, [pdf]);
  return created;
}
