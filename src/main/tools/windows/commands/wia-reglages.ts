import type { ScannerSettings } from '../../../../core/scanning/scannerSettings';
import { automate } from '../calls/automation';
import type { Command } from '../command';
import { scanWithSettings } from '../scanners/scan';

const run: Command = ({ option, write }) => {
  const number = (name: string) => Number(option(name));
  const order = {
    name: option('--nom'),
    dpi: number('--dpi'),
    intent: number('--intention'),
    width: number('--largeur'),
    height: number('--hauteur'),
    source: option('--source') as ScannerSettings['source'],
    paper: option('--papier') as ScannerSettings['paper'],
    brightness: number('--luminosite'),
    contrast: number('--contraste'),
  };
  return automate(create =>
    scanWithSettings(order, { create, folder: option('--dossier'), tell: () => write('@page') }),
  );
};
export default run;
