import { batesFiles, portfoliosAmong } from '../../state/bates/batesDialog';
import { batesFacts } from '../../state/bates/batesFacts';
import { useSlice } from '../../window/hooks';

/** The files of the list that are known to be portfolios. */
export function usePortfolios() {
  const { files } = useSlice(batesFiles);
  const { known } = useSlice(batesFacts);
  return portfoliosAmong(files, known);
}
