import './EulaDialog.css';
import { lang } from '../../i18n';
import { Dialog } from '../kit/dialogs/Dialog';
import { eulaFor } from './eula';

export default function EulaDialog({ onClose }: { onClose(): void }) {
  const { title, version, note, articles } = eulaFor(lang);
  return (
    <Dialog title={title} size="medium" onClose={onClose}>
      <p className="hint">Ostrel PDF — {version}</p>
      {note && <p>{note}</p>}
      {articles.map(({ title, text }) => (
        <section key={title} className="eula-article copyable">
          <h3>{title}</h3>
          {text.map(paragraph => (
            <p key={paragraph}>{paragraph}</p>
          ))}
        </section>
      ))}
    </Dialog>
  );
}
