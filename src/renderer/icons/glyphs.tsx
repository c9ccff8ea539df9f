// On the grid of the published icons, 20 × 20, with their line of one unit. Straight lines run through half units, so
// that each fills whole pixels. The classes are those of icons.css.

const page = (
  <path d="M6.5 2.5H11a1 1 0 0 1 .7.3l3.5 3.5a1 1 0 0 1 .3.7v8.5a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2Zm4 0v4a1 1 0 0 0 1 1h4" />
);

/** A page behind the coloured tile of a program, which bears a letter. */
const tiledPage = (color: string, letter: string) => (
  <>
    <path d="M6.5 5.5v-1a2 2 0 0 1 2-2H13a1 1 0 0 1 .7.3l3.5 3.5a1 1 0 0 1 .3.7v8.5a2 2 0 0 1-2 2h-4m1-15v4a1 1 0 0 0 1 1h4" />
    <rect className={`${color} solid`} x="1" y="7" width="9" height="9" rx="1.5" />
    <path className="letter" d={letter} />
  </>
);

/** The drawings of our own, for what the published set does not show. */
export const GLYPHS = {
  filePrevious: (
    <>
      {page}
      <path className="blue" d="M12.5 12.5h-5m2-2-2 2 2 2" />
    </>
  ),
  fileNext: (
    <>
      {page}
      <path className="blue" d="M7.5 12.5h5m-2-2 2 2-2 2" />
    </>
  ),
  exportWord: tiledPage('blue', 'M2.9 9.3l1.2 4.4 1.4-4 1.4 4 1.2-4.4'),
  exportExcel: tiledPage('green', 'M3.7 9.3l3.6 4.4m0-4.4-3.6 4.4'),
  exportPowerPoint: tiledPage('orange', 'M4.1 13.8V9.3h1.8a1.4 1.4 0 0 1 0 2.8H4.1'),
  redact: (
    <>
      {page}
      <path className="solid" d="M6 9h8v2.5H6Zm0 4h5v2.5H6Z" />
    </>
  ),
  stamp: (
    <>
      <path d="M8.5 10.5V9c0-1.4-1.3-2-1.3-3.7a2.8 2.8 0 0 1 5.6 0c0 1.7-1.3 2.3-1.3 3.7v1.5h3a2 2 0 0 1 2 2v2h-13v-2a2 2 0 0 1 2-2Z" />
      <path className="red" d="M4.5 17.5h11" />
    </>
  ),
  layers: (
    <>
      <path d="m2.5 10.25 7.5 3.75 7.5-3.75M2.5 13.75l7.5 3.75 7.5-3.75" />
      <path className="blue tint" d="m10 2.5 7.5 4-7.5 4-7.5-4Z" />
    </>
  ),
  hand: (
    <path d="M6.5 11.5V5a1.25 1.25 0 0 1 2.5 0v4V3.25a1.25 1.25 0 0 1 2.5 0V9 4.25a1.25 1.25 0 0 1 2.5 0V9.5 6.75a1.25 1.25 0 0 1 2.5 0v5.75a5 5 0 0 1-5 5h-1a5 5 0 0 1-4-2l-3.2-4.3a1.25 1.25 0 0 1 1.9-1.6Z" />
  ),
  favorites: (
    <path
      className="amber tint"
      d="m10 2.5 2.35 4.85 5.3.750-3.85 3.75.900 5.3-4.7-2.55-4.7 2.55.900-5.3-3.85-3.75 5.3-.75Z"
    />
  ),
  answer: <path d="M5.5 4.5v5a2 2 0 0 0 2 2h8m-3-3 3 3-3 3" />,
  destinations: (
    <>
      <path d="M10 17.5c3.6-3.3 5.5-6.2 5.5-9.5a5.5 5.5 0 0 0-11 0c0 3.3 1.9 6.2 5.5 9.5Z" />
      <circle className="blue tint" cx="10" cy="8" r="2.25" />
    </>
  ),
};
