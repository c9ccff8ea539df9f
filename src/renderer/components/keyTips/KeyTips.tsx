/*
 * Draws the badges that followKeyTips puts in the slice, while there is a level.
 */
import './KeyTips.css';
import { useSlice } from '../../window/hooks';
import { keyTips } from './followKeyTips';

/**
 * Typed characters narrow the badges to codes that begin with them; with none typed, all stay.
 */
export function KeyTips() {
  const { level, tips, typed } = useSlice(keyTips);
  return (
    level && (
      <div className="key-tips" aria-hidden="true">
        {tips
          .filter(({ code }) => code.startsWith(typed))
          .map(({ code, left, top }) => (
            <span key={code} style={{ left, top }}>
              {code}
            </span>
          ))}
      </div>
    )
  );
}
