import { t } from '../../i18n';

/** Why a computer can't have the printer, by the exit code of an installation: what its user can do. */
export function obstacleText(exit: unknown): string | undefined {
  switch (exit) {
    case 3:
      return t(
        'Le pilote « Microsoft Print To PDF » est absent : activez « Microsoft Print to PDF » dans Fonctionnalités de Windows, puis réessayez.',
      );
    case 4:
      return t(
        'Cet ordinateur a un processeur ARM, pour lequel l’imprimante n’existe pas : imprimez avec « Microsoft Print to PDF », puis ouvrez le PDF dans Ostrel PDF.',
      );
    case 5:
      return t(
        'Le mode d’impression protégé de Windows n’accepte pas cette imprimante : désactivez-le dans Paramètres › Bluetooth et appareils › Imprimantes et scanners, ou adressez-vous à votre service informatique.',
      );
    default:
      return undefined;
  }
}
