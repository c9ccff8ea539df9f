export function App() {
  return <main>Ostrel PDF</main>;
}
