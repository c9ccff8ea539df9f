/** What the name of a printed file is made of. */
export interface PrintNames {
  /** Of the printed document. */
  name: string;
  profile: string;
  date: Date;
}

/** The name that a template such as "Facture {date} {nom}" gives, with its extension. */
export const printFileName = (template: string, { name }: PrintNames) => `${template.replaceAll('{nom}', name)}.pdf`;

/** The name of a document, from that under which a program has sent its print. */
export const jobDocumentName = (jobName: string) => jobName.trim() || 'Document';
