/*
 * Shows the prompt for the file whose turn it is, by certificate or by password, and sends the
 * answer to `answerPassword`, with null for a cancel.
 */
import { lazy } from 'react';
import { answerPassword, passwordState } from '../../state/files/passwordPrompt';
import { useAppWindow, useSlice } from '../../window/hooks';
import { PasswordDialog } from '../files/passwords/PasswordDialog';

const CertificatePrompt = lazy(() => import('../files/passwords/CertificatePrompt'));

export default function PasswordHost() {
  const app = useAppWindow();
  const { prompt } = useSlice(passwordState);
  // Undefined without a prompt or with an index outside the list, and then nothing is rendered.
  const file = prompt?.files[prompt.index];
  if (!file) return null;
  const answer = (password: string) => answerPassword(app, password);
  const cancel = () => answerPassword(app, null);
  // The key makes the certificate prompt start afresh for each file.
  return prompt.byCertificate ? (
    <CertificatePrompt key={prompt.index} file={file} platform={app.platform} onOpened={answer} onCancel={cancel} />
  ) : (
    <PasswordDialog fileName={file.name} retry={prompt.retry} onSubmit={answer} onCancel={cancel} />
  );
}
