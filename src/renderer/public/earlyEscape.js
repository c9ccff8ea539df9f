// A file dialog has the keyboard before its own scripts are there. They ask whether Escape was pressed meanwhile.
{
  let isPressed = false;
  const listen = ({ key }) => {
    isPressed ||= key === 'Escape';
  };
  addEventListener('keydown', listen, true);
  window.wasEscapePressed = () => {
    removeEventListener('keydown', listen, true);
    return isPressed;
  };
}
