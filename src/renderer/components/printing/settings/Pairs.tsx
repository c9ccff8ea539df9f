import './Pairs.css';
import type { ReactNode } from 'react';

/** Controls in two columns, which stay where they are when one of the others comes or goes in its own line. */
export const Pairs = ({ children }: { children: ReactNode }) => <div className="setting-pairs">{children}</div>;
