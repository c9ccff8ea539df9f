/*
 * Draws the icon tables of the application whole, by walking their keys, so an icon added to a
 * table appears here without further work.
 */
import type { CSSProperties } from 'react';
import { GLYPHS } from '../../src/renderer/icons/glyphs';
import { Icon, type IconName } from '../../src/renderer/icons/Icon';
import { ICONS, SectionBadge } from '../../src/renderer/icons/SectionBadge';
import { STOCK_ICONS } from '../../src/renderer/icons/stockIcons';
import { Sample } from './Sample';

/**
 * The size travels to the style sheet as the custom property --icon, which CSSProperties does not
 * know, hence the cast.
 */
const icons = (table: object, size: number) => (
  <div className="icons" style={{ '--icon': `${size}px` } as CSSProperties}>
    {Object.keys(table).map(name => (
      <span key={name} title={name}>
        <Icon name={name as IconName} />
      </span>
    ))}
  </div>
);

export const Icons = () => (
  <>
    <Sample names="GLYPHS">
      {icons(GLYPHS, 20)}
      {icons(GLYPHS, 32)}
    </Sample>
    <Sample names="STOCK_ICONS, ICONS" wide>
      {icons(STOCK_ICONS, 20)}
      <div className="icons">
        {Object.keys(ICONS).map(name => (
          <SectionBadge key={name} name={name as keyof typeof ICONS} />
        ))}
      </div>
    </Sample>
  </>
);
