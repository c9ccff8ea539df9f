import { validWatermark } from '../../../core/decorations/validWatermark';
import { namedTemplates } from './namedTemplates';

export const WATERMARK_TEMPLATES_KEY = 'quorvin-pdf.watermarkTemplates';

/** « Mes filigranes », of this workstation. */
export const watermarkTemplates = namedTemplates(WATERMARK_TEMPLATES_KEY, stored => validWatermark(stored));
