import './Section.css';
import type { ReactNode } from 'react';
import { SectionBadge, type SectionIcon } from '../../../icons/SectionBadge';

interface HeadingProps {
  icon: SectionIcon;
  children: string;
  /** Of what is listed under it. */
  count?: number | undefined;
}

/** The heading of a part of a dialog or of the options. */
export const Heading = ({ icon, children, count }: HeadingProps) => (
  <h3 className="heading">
    <SectionBadge name={icon} />
    {children}
    {count !== undefined && ` (${count})`}
  </h3>
);

interface SectionProps {
  icon: SectionIcon;
  title: string;
  disabled?: boolean;
  children: ReactNode;
}

/** Controls that belong together, in a frame under such a heading. */
export function Section({ icon, title, disabled, children }: SectionProps) {
  return (
    <fieldset className="section" disabled={disabled}>
      <legend className="heading">
        <SectionBadge name={icon} />
        {title}
      </legend>
      {children}
    </fieldset>
  );
}
