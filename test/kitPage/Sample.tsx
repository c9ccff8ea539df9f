import type { ReactNode } from 'react';
import { COMMANDS, type CommandId } from '../../src/renderer/commands';

/** The page has no texts of its own to translate: it borrows those of the commands. */
export const label = (id: CommandId) => COMMANDS[id].label;
export const help = (id: CommandId) => COMMANDS[id].description ?? '';

/** Under the names that the code has for what it shows. */
export const Sample = ({ names, wide, children }: { names: string; wide?: boolean; children: ReactNode }) => (
  <section className={wide ? 'sample wide' : 'sample'} aria-label={names}>
    <h2>{names}</h2>
    {children}
  </section>
);
