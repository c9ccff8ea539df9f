import type { SyntheticEvent } from 'react';

const keep = (event: SyntheticEvent) => event.stopPropagation();

/** The page below is neither pressed nor selected. */
export const ON_ITS_OWN = { onPointerDown: keep, onClick: keep, onDoubleClick: keep };
