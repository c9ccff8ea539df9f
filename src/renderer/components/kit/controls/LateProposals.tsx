import { useEffect, useState } from 'react';
import type { Proposals, ProposalsProps } from './Proposals';

/** `Proposals` for a field whose code the window has from its start: theirs comes once this is drawn. */
export function LateProposals(props: ProposalsProps) {
  const [Loaded, setLoaded] = useState<typeof Proposals>();
  useEffect(() => {
    import('./Proposals').then(
      ({ Proposals }) => setLoaded(() => Proposals),
      () => {}, // The field does without them.
    );
  }, []);
  return Loaded && <Loaded {...props} />;
}
