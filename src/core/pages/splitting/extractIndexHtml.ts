/*
 * Builds a web page of nested lists whose links lead to the split parts by relative paths. The
 * parts are first sorted into a tree by the slashes in their `folder`, then the tree is written
 * out recursively, a folder's own files before its subfolders.
 */
import { escapeXml } from '../../../shared/xml';
import { pagesText, type SplitPart } from './splitPart';

interface Folder {
  files: SplitPart[];
  folders: Map<string, Folder>;
}

const newFolder = (): Folder => ({ files: [], folders: new Map() });

/** The page "index.html" that leads to the extracted files beside it. */
export function extractIndexHtml(title: string, parts: readonly SplitPart[], language = 'fr'): string {
  const root = newFolder();
  for (const part of parts) {
    let folder = root;
    // "A/B" leads to A and then to B within it, and each is made when first met, so parts of one
    // folder needn't follow each other. A part without a folder stays at the root.
    for (const name of part.folder ? part.folder.split('/') : []) {
      const inner = folder.folders.get(name) ?? newFolder();
      folder.folders.set(name, inner);
      folder = inner;
    }
    folder.files.push(part);
  }
  const lines = [
    '<!doctype html>',
    `<html lang="${escapeXml(language)}">`,
    '<head>',
    '  <meta charset="utf-8">',
    `  <title>${escapeXml(title)}</title>`,
    '  <style>',
    '    body { font-family: "Segoe UI", Arial, sans-serif; margin: 2em; line-height: 1.5; }',
    '    span { color: #666; }',
    '  </style>',
    '</head>',
    '<body>',
    `  <h1>${escapeXml(title)}</h1>`,
    ...listOf(root, 0),
    '</body>',
    '</html>',
  ];
  return `${lines.join('\n')}\n`;
}

function listOf({ files, folders }: Folder, depth: number): string[] {
  const indent = '  '.repeat(depth + 1);
  const item = `${indent}  `;
  return [
    `${indent}<ul>`,
    ...files.map(part => `${item}<li>${linkTo(part)} <span>(${escapeXml(pagesText(part))})</span></li>`),
    ...[...folders].flatMap(([name, folder]) => [
      `${item}<li><b>${escapeXml(name)}</b>`,
      ...listOf(folder, depth + 1),
      `${item}</li>`,
    ]),
    `${indent}</ul>`,
  ];
}

function linkTo({ folder, name, title }: SplitPart) {
  // Encoded one by one, so that the slashes between folders remain separators.
  const path = [...(folder ? folder.split('/') : []), name];
  return `<a href="${path.map(encodeURIComponent).join('/')}">${escapeXml(title?.trim() || name)}</a>`;
}
