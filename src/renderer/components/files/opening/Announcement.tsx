import { useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';

export const announcement = defineSlice({ text: '' });

/** For screen readers alone. */
export const Announcement = () => (
  <p role="status" className="unseen">
    {useSlice(announcement).text}
  </p>
);
