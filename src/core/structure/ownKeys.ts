// The private entries of the trees that the program makes.

/** The root has it: this tree is made anew at each save. */
export const AUTO_TAG_KEY = 'OPdfAutoTag';
/** The root has it too where each save looks for tables and lists. */
export const LAYOUT_KEY = 'OPdfLayout';
/** An element that was made of a reading zone has the zone's id. */
export const ZONE_KEY = 'OPdfZone';
/** The number of a figure on its page. */
export const FIGURE_KEY = 'OPdfFigure';
/** The root lists the figures whose description belongs to the page, so that opening needs no walk over the tree. */
export const FIGURES_KEY = 'OPdfFigures';
/** A page has it whose text comes from a tagged file, and whose tags stayed with that. */
export const TAGS_LEFT_KEY = 'OPdfTagsLeft';
/** On each page of a table of contents that was made here, with its settings. */
export const TOC_KEY = 'OPdfToc';
