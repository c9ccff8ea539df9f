/*
 * Puts the home screen into the start page's layout container.
 */
import { Home } from './Home';

export function StartPage() {
  return (
    <div className="start-page">
      <Home />
    </div>
  );
}
