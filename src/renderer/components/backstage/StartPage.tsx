import { Home } from './Home';

export default function StartPage() {
  return (
    <div className="start-page">
      <Home />
    </div>
  );
}
