import './search.css';
import { t } from '../../i18n';
import { searchState } from '../../state/search/search';
import { useSlice } from '../../window/hooks';
import { PanelTitle } from '../kit/PanelTitle';
import { MarkBox } from './MarkBox';
import { PatternsBox } from './PatternsBox';
import { ResultList } from './ResultList';
import { SearchField } from './SearchField';
import { SearchOptions } from './SearchOptions';
import { SearchStatus, UnreadPages } from './SearchStatus';
import { useSearchPanel } from './useSearchPanel';

export function SearchPanel() {
  const panel = useSearchPanel();
  const isRunning = useSlice(searchState, ({ running }) => !!running);
  const { forRedaction, showsPatterns, patterns } = panel;
  return (
    <div className="search-panel">
      <PanelTitle>{t('Rechercher')}</PanelTitle>
      <search>
        <SearchField panel={panel} />
        <SearchOptions panel={panel} />
        <SearchStatus />
        {(forRedaction || showsPatterns) && <PatternsBox forRedaction={forRedaction} busy={isRunning} {...patterns} />}
        <MarkBox forRedaction={forRedaction} />
      </search>
      <ResultList />
      <UnreadPages forRedaction={forRedaction} />
    </div>
  );
}
