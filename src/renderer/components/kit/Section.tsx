import './Section.css';
import type { ReactNode } from 'react';
import { SectionBadge, sectionIcon } from '../../icons/SectionBadge';

interface HeadingProps {
  children: string;
  /** Of what is listed under it. */
  count?: number | undefined;
}

/** The heading of a part of a dialog or of the options, with the icon that its words call for. */
export const Heading = ({ children, count }: HeadingProps) => (
  <h3 className="heading">
    <SectionBadge name={sectionIcon(children)} />
    {children}
    {count !== undefined && ` (${count})`}
  </h3>
);

/** Controls that belong together, in a frame under such a heading. */
export function Section({ title, disabled, children }: { title: string; disabled?: boolean; children: ReactNode }) {
  return (
    <fieldset className="section" disabled={disabled}>
      <legend className="heading">
        <SectionBadge name={sectionIcon(title)} />
        {title}
      </legend>
      {children}
    </fieldset>
  );
}
