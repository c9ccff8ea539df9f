import { Component, type ErrorInfo, type ReactNode } from 'react';
import { t } from '../i18n';
import { interfaceShown, reportError } from '../startUp';
import { showTabFailure } from './showTabFailure';

/** Around the whole window. Whatever it comes to show, the core learns that the page has started. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { error?: Error }> {
  override state: { error?: Error } = {};

  static getDerivedStateFromError = (thrown: unknown) => ({
    error: thrown instanceof Error ? thrown : new Error(String(thrown)),
  });

  override componentDidMount() {
    interfaceShown();
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    reportError(
      t('écran de secours de l’interface'),
      error,
      componentStack ? `Composants :${componentStack}` : undefined,
    );
  }

  override render() {
    const { error } = this.state;
    return error ? <FailureScreen error={error} /> : this.props.children;
  }
}

function FailureScreen({ error }: { error: Error }) {
  function fill(host: HTMLElement | null) {
    if (!host || !window.desktop) return;
    showTabFailure(host, window.desktop, {
      heading: t('L’interface d’Ostrel PDF s’est arrêtée'),
      explanation: t(
        'Une erreur inattendue a interrompu l’affichage. Vos fichiers enregistrés ne sont pas touchés ; si l’enregistrement automatique est actif, les modifications non enregistrées sont proposées à la récupération au rechargement.',
      ),
      reason: `${error.name}: ${error.message}`,
      advice: t('Le détail de l’erreur est dans le journal du logiciel (Aide › Journal et rapport).'),
      origin: 'ecran-secours',
      resetMessage: t('Affichage remis par défaut après une erreur de l’interface'),
    });
  }
  return <div ref={fill} />;
}
