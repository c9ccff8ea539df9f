import type { mailMembers } from '../../bridge/mail';
import type { PageHandlers } from '../shell/serve';
import type { RunTool } from '../tools/runTool';
import { attachmentName, uniqueAttachmentNames } from './attachmentNames';
import { sendFiles } from './sendFiles';

const LONGEST_SUBJECT = 120;

/** Hands documents to the user's mail program, which sends them once he has checked the message. */
export function createMailHandlers(runTool: RunTool): PageHandlers<typeof mailMembers> {
  return {
    async mailDocument(_caller, given, bytes, { subject, tiff, ...extras }) {
      const name = attachmentName(given, tiff ? 'tif' : 'pdf');
      const result = await sendFiles([{ name, bytes }], subject || withoutExtension(name), extras, runTool);
      return { result, name };
    },

    async mailDocuments(_caller, given, { subject, body }) {
      const files = given.filter(({ bytes }) => bytes.length > 0);
      if (files.length === 0) return { result: 'cancelled', names: [] };
      const names = uniqueAttachmentNames(files.map(({ name }) => name));
      const named = files.map(({ bytes }, index) => ({ name: names[index] ?? '', bytes }));
      const title = names.map(withoutExtension).join(', ');
      const result = await sendFiles(
        named,
        subject || (names.length > 1 ? title.slice(0, LONGEST_SUBJECT) : title),
        { body },
        runTool,
      );
      return { result, names };
    },
  };
}

const withoutExtension = (name: string) => name.replace(/\.[^.]*$/, '');
