import './icons.css';
import type { ReactNode } from 'react';
import type { CommandId } from '../commands';
import { COMMAND_ICONS } from './commandIcons';
import drawings from './drawings.json';
import { GLYPHS } from './glyphs';
import { type PublishedIcon, STOCK_ICONS } from './stockIcons';

export type IconName = keyof typeof STOCK_ICONS | keyof typeof GLYPHS;

const stock: Partial<Record<string, PublishedIcon>> = STOCK_ICONS;
const glyphs: Partial<Record<string, ReactNode>> = GLYPHS;

const iconOf = (name: IconName | CommandId) => COMMAND_ICONS[name as CommandId] ?? name;

export const hasIcon = (id: CommandId) => iconOf(id) in stock || iconOf(id) in glyphs;

/**
 * Decoration: the control that bears it has its own label. `--icon` sets its size, 20 px unless said otherwise. A
 * command without an icon gets an empty square, which keeps the labels of a menu in line.
 */
export function Icon({ name, className }: { name: IconName | CommandId; className?: string }) {
  const published = stock[iconOf(name)];
  if (published) return <Published file={published} className={className} />;
  return (
    <Drawing grid={20} className={className}>
      {glyphs[iconOf(name)]}
    </Drawing>
  );
}

export function Published({ file, className }: { file: PublishedIcon; className?: string | undefined }) {
  return (
    <Drawing grid={Number(file.split('_').at(-2))} className={className ? `ico-f ${className}` : 'ico-f'}>
      <path d={drawings[file]} />
    </Drawing>
  );
}

export function Drawing({ grid, className, children }: { grid: number; className?: string; children: ReactNode }) {
  return (
    <svg className={className ? `ico ${className}` : 'ico'} viewBox={`0 0 ${grid} ${grid}`} aria-hidden="true">
      {children}
    </svg>
  );
}
