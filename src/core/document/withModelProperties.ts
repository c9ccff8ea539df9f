import type { DocumentInfo } from './extras';

const TEXTS = ['title', 'author', 'subject', 'keywords'] as const;
const CHOICES = ['language', 'direction', 'pageLayout', 'pageMode', 'displayTitle', 'openZoom'] as const;

/** What the model says takes the place of what the document says; the rest stays. */
export function withModelProperties(info: DocumentInfo, model: DocumentInfo): DocumentInfo {
  const said = [...TEXTS.filter(key => model[key].trim()), ...CHOICES.filter(key => model[key])];
  return {
    ...info,
    ...Object.fromEntries(said.map(key => [key, model[key]])),
    ...(model.custom && { custom: { ...info.custom, ...model.custom } }),
  };
}
