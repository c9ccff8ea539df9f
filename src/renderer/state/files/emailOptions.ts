import { oneOf, readFields } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

export interface EmailConversionOptions {
  /** Attached to the PDF as they are, converted into pages after the message, or left out. */
  attachments: 'attach' | 'pages' | 'ignore';
  /** By the creation profile, or for archives. */
  format: 'profile' | 'pdfa';
}

const KEY = 'ostrel.conversionEmails';

/** For the next conversion: another tab may have changed them. */
export const loadEmailOptions = () =>
  readFields<EmailConversionOptions>(
    readStoredJson(KEY),
    { attachments: 'attach', format: 'profile' },
    { attachments: oneOf(['attach', 'pages', 'ignore']), format: oneOf(['profile', 'pdfa']) },
  );

export const saveEmailOptions = (options: EmailConversionOptions) => writeStoredJson(KEY, options);
