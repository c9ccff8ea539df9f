import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LanguageCode } from '../../src/core/i18n.ts';
import { VERSION } from '../../src/shared/version.ts';
import { escapeXml } from '../../src/shared/xml.ts';
import { toHtml } from './markdown.ts';

export const DOCS = join(import.meta.dirname, '../../docs');

// biome-ignore format: a table
const WORDS: Readonly<Record<LanguageCode, { title: string; contents: string }>> = {
  fr: { title: 'Manuel d’utilisation', contents: 'Sommaire' },
  en: { title: 'User manual', contents: 'Contents' },
  de: { title: 'Benutzerhandbuch', contents: 'Inhalt' },
  es: { title: 'Manual de usuario', contents: 'Índice' },
};

interface Section {
  name: string;
  title: string;
  markdown: string;
}
export interface Chapter extends Section {
  sections: Section[];
}

export function readManual(language: LanguageCode): Chapter[] {
  const read = (name: string): Section => {
    const markdown = readFileSync(join(DOCS, language, `${name}.md`), 'utf8');
    return { name, title: /^# (.+)/.exec(markdown)?.[1] ?? name, markdown };
  };
  const contents: Record<string, string[]> = JSON.parse(readFileSync(join(DOCS, 'contents.json'), 'utf8'));
  return Object.entries(contents).map(([name, sections]) => ({ ...read(name), sections: sections.map(read) }));
}

/** The whole manual as one page for printing. `pageOf` tells on which page a section begins, once that is known. */
export function manualPage(language: LanguageCode, pageOf: ReadonlyMap<string, number>): string {
  const { title, contents } = WORDS[language];
  const chapters = readManual(language);
  const style = readFileSync(join(import.meta.dirname, 'manual.css'), 'utf8');

  // Only what a link leads to can be reached by its name in the PDF, so the contents name every section.
  const entry = ({ name, title }: Section) =>
    `<a href="#${name}"><span>${escapeXml(title)}</span> <span>${pageOf.get(name) ?? '000'}</span></a>`;
  const entries = chapters.map(
    chapter =>
      `<li>${entry(chapter)}<ul>${chapter.sections.map(section => `<li>${entry(section)}</li>`).join('')}</ul></li>`,
  );
  const heads = chapters.map(({ name, title }) => `@page ${name} { @top-left { content: ${JSON.stringify(title)} } }`);
  const text = ({ name, markdown }: Section, level: number) =>
    `<section id="${name}">${toHtml(markdown, level, linkTarget)}</section>`;

  return `<!doctype html>
<html lang="${language}">
<head>
<meta charset="utf-8">
<title>Ostrel PDF — ${title}</title>
<style>${style}\n${heads.join('\n')}</style>
</head>
<body>
<header><p>Ostrel PDF</p><p>${title}</p><p>Version ${VERSION}</p></header>
<nav><h1>${contents}</h1><ul>${entries.join('')}</ul></nav>
${chapters
  .map(
    chapter =>
      `<main style="page: ${chapter.name}">${text(chapter, 1)}${chapter.sections.map(section => text(section, 2)).join('\n')}</main>`,
  )
  .join('\n')}
</body>
</html>`;
}

/** Sections are files beside each other, and places of one page. */
const linkTarget = (target: string) => target.replace(/^([a-z\d-]+)\.md$/, '#$1');
