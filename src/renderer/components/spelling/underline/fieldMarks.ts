export type TextField = HTMLInputElement | HTMLTextAreaElement;

// biome-ignore format: a list
const COPIED = [
  'box-sizing', 'padding-top', 'padding-right', 'padding-bottom', 'padding-left',
  'border-top-width', 'border-right-width', 'border-bottom-width', 'border-left-width',
  'font-family', 'font-size', 'font-stretch', 'font-style', 'font-weight', 'font-kerning', 'font-variant-ligatures',
  'letter-spacing', 'word-spacing', 'line-height', 'text-align', 'text-indent', 'text-transform', 'direction', 'tab-size',
  'text-rendering',
] as const;

/** The browser marks nothing in a field: the waves are those of a copy that lies over it. */
export function createFieldMarks(field: TextField) {
  const frame = document.createElement('div');
  const copy = document.createElement('div');
  const line = document.createElement('div');
  // One piece of text, of which the browser lays out anew only what changes.
  const text = document.createTextNode('');
  frame.className = 'spelling-marks';
  frame.ariaHidden = 'true';
  line.append(text);
  copy.append(line);
  frame.append(copy);
  (field.closest('.dialog-veil') ?? document.body).append(frame);
  /** To the fraction of a pixel: another one can break a line elsewhere. */
  let own = { width: 0, height: 0 };

  function place() {
    const { left, top, right, bottom } = seenPart(field);
    const { x, y, width, height } = field.getBoundingClientRect();
    const size = { width: `${Math.max(0, right - left)}px`, height: `${Math.max(0, bottom - top)}px` };
    Object.assign(frame.style, { left: `${left}px`, top: `${top}px`, ...size });
    // A turned field keeps its middle.
    Object.assign(copy.style, {
      left: `${x + (width - own.width) / 2 - left}px`,
      top: `${y + (height - own.height) / 2 - top}px`,
      transform: String(turnOf(field)),
    });
    copy.scrollTo(field.scrollLeft, field.scrollTop);
  }

  return {
    /** What has the field's text in it, letter for letter. */
    line,
    place,
    /** Takes over what the field says, and how it looks. */
    copy() {
      const style = getComputedStyle(field);
      const isArea = field instanceof HTMLTextAreaElement;
      const bar = field.offsetWidth - field.clientWidth - sumOf(style.borderLeftWidth, style.borderRightWidth);
      own = { width: sumOf(style.width), height: sumOf(style.height) };
      for (const property of COPIED) copy.style.setProperty(property, style.getPropertyValue(property));
      Object.assign(copy.style, {
        width: style.width,
        height: style.height,
        paddingRight: `${sumOf(style.paddingRight) + (isArea ? Math.max(0, Math.round(bar)) : 0)}px`,
        // A single line stands in the middle of its field.
        display: isArea ? 'block' : 'flex',
        alignItems: 'center',
        whiteSpace: isArea ? 'pre-wrap' : 'pre',
        overflowWrap: 'break-word',
      });
      line.style.flex = '1 0 auto';
      // A last line that is empty has its height in the field.
      write(text, isArea ? `${field.value}\u200b` : field.value);
      place();
    },
    remove: () => frame.remove(),
  };
}

const sumOf = (...lengths: string[]) => lengths.reduce((sum, length) => sum + (Number.parseFloat(length) || 0), 0);

/** Changes only the letters that are others. */
function write(node: Text, text: string) {
  const { data } = node;
  const shorter = Math.min(data.length, text.length);
  let start = 0;
  while (start < shorter && data[start] === text[start]) start++;
  let end = 0;
  while (end < shorter - start && data.at(-1 - end) === text.at(-1 - end)) end++;
  if (start + end < Math.max(data.length, text.length))
    node.replaceData(start, data.length - start - end, text.slice(start, text.length - end));
}

/** How the elements around it turn and scale the field. */
function turnOf(field: HTMLElement) {
  let matrix = new DOMMatrix();
  for (let element: HTMLElement | null = field; element; element = element.parentElement) {
    const { rotate, scale, transform } = getComputedStyle(element);
    if (rotate === 'none' && scale === 'none' && transform === 'none') continue;
    const [across = 1, down = across] = scale === 'none' ? [] : scale.split(' ').map(Number);
    const own = new DOMMatrix()
      .rotate(Number.parseFloat(rotate) || 0)
      .scale(across, down)
      .multiply(new DOMMatrix(transform));
    matrix = own.multiply(matrix);
  }
  const { a, b, c, d } = matrix;
  return new DOMMatrix([a, b, c, d, 0, 0]);
}

/** What the elements around it don't hide: a field is scrolled out of view without its waves. */
function seenPart(field: HTMLElement) {
  let [left, top, right, bottom] = [0, 0, innerWidth, innerHeight];
  for (let element = field.parentElement; element && element !== document.body; element = element.parentElement) {
    if (getComputedStyle(element).overflow === 'visible') continue;
    const box = element.getBoundingClientRect();
    const [x, y] = [box.left + element.clientLeft, box.top + element.clientTop];
    [left, top] = [Math.max(left, x), Math.max(top, y)];
    [right, bottom] = [Math.min(right, x + element.clientWidth), Math.min(bottom, y + element.clientHeight)];
  }
  return { left, top, right, bottom };
}
