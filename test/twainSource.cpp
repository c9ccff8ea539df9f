// A scanner for tests: Wine takes it for a TWAIN driver when it is C:\windows\twain_64\sane.ds. OSTREL_TEST_SHEETS says what
// its feeder gives, in words with blanks between them: a page has so many bits per pixel, and the others are below.
// OSTREL_TEST_STATE names a file that tells whether it is in use.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <sstream>
#include <string>
#include "../src/native/scanner/twain.h"
using std::string;

static TwIdentity self = {0, {1, 0, 4, 33, "1.0"}, 1, 9, DG_CONTROL | DG_IMAGE, "Ostrel", "Essai", ""};
static std::istringstream sheets;
static string sheet;
static WORD condition;
static HWND window;
constexpr UINT SCAN_CLICKED = WM_APP + 1;

static WORD fail(WORD reason) {
  condition = reason;
  return TWRC_FAILURE;
}

static void tellState(const char *state) {
  const char *path = getenv("OSTREL_TEST_STATE");
  FILE *file = path ? fopen(path, "w") : nullptr;
  if (!file) return;
  fputs(state, file);
  fclose(file);
}

/** A white sheet with a black square, in 200 dpi, which only coloured ones tell themselves. */
static HANDLE draw(WORD depth, LONG width, LONG height) {
  const DWORD colours = depth <= 8 ? 1 << depth : 0;
  const SIZE_T row = (width * depth + 31) / 32 * 4, start = sizeof(BITMAPINFOHEADER) + 4 * colours;
  const HANDLE memory = GlobalAlloc(GHND, start + row * height);
  const auto head = static_cast<BITMAPINFOHEADER *>(GlobalLock(memory));
  *head = {sizeof *head, width, height, 1, depth, BI_RGB, 0, depth == 24 ? 7874 : 0, 0, 0, 0};
  const auto table = reinterpret_cast<BYTE *>(head + 1), pixels = table + 4 * colours;
  for (DWORD at = 0; at < colours; at++) memset(table + 4 * at, static_cast<int>(255 * at / (colours - 1)), 3);
  memset(pixels, 255, row * height);
  for (LONG y = height / 2; y < height * 3 / 4; y++) memset(pixels + row * y + row / 4, 0, row / 4);
  GlobalUnlock(memory);
  return memory;
}

static WORD transfer(HANDLE *picture) {
  if (sheet == "jam") return fail(TWCC_PAPERJAM);
  if (sheet == "empty") return fail(TWCC_NOMEDIA);
  if (sheet == "cancel") return TWRC_CANCEL;
  if (sheet == "none") return TWRC_XFERDONE;
  if (sheet == "crash") *static_cast<volatile int *>(nullptr) = 0;
  if (sheet == "a3") *picture = draw(24, 7016, 9921);
  // No JPEG has so many rows.
  else if (sheet == "long") *picture = draw(24, 20, 70'000);
  else *picture = draw(sheet == "short" ? 24 : static_cast<WORD>(std::stoi(sheet)), 1654, 2339);
  if (sheet == "short") {
    static_cast<BITMAPINFOHEADER *>(GlobalLock(*picture))->biHeight = 0x7fffffff;
    GlobalUnlock(*picture);
  }
  return TWRC_XFERDONE;
}

extern "C" __declspec(dllexport) WORD WINAPI DS_Entry(TwIdentity *, DWORD, WORD data, WORD message, void *value) {
  const char *plan = getenv("OSTREL_TEST_SHEETS");
  const string atEnd = getenv("OSTREL_TEST_CLOSING") ? getenv("OSTREL_TEST_CLOSING") : "";
  switch (data << 16 | message) {
    case DAT_IDENTITY << 16 | MSG_GET:
      puts("Ready.");
      fflush(stdout);
      // As long as a name may be, and without an end.
      WideCharToMultiByte(CP_ACP, 0, L"Numériseur \"Élysée\" du 1er étage  ", 34, self.product, 34, nullptr, nullptr);
      *static_cast<TwIdentity *>(value) = self;
      return TWRC_SUCCESS;
    case DAT_IDENTITY << 16 | MSG_OPENDS:
      if (!plan) return fail(TWCC_CHECKDEVICEONLINE);
      sheets.str(plan);
      return TWRC_SUCCESS;
    case DAT_STATUS << 16 | MSG_GET:
      *static_cast<TwStatus *>(value) = {condition, 0};
      return TWRC_SUCCESS;
    case DAT_USERINTERFACE << 16 | MSG_ENABLEDS:
      window = CreateWindowA("BUTTON", "Essai", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 300, 200, 400, 300,
                             static_cast<HWND>(static_cast<TwUserInterface *>(value)->parent), nullptr, nullptr, nullptr);
      if (sheets.str() != "nobody clicks") PostMessageA(window, SCAN_CLICKED, 0, 0);
      tellState("in use");
      return TWRC_SUCCESS;
    case DAT_EVENT << 16 | MSG_PROCESSEVENT: {
      const auto event = static_cast<TwEvent *>(value);
      if (event->event->hwnd != window || event->event->message != SCAN_CLICKED) return TWRC_NOTDSEVENT;
      event->message = sheets >> sheet ? MSG_XFERREADY : MSG_CLOSEDSREQ;
      return TWRC_DSEVENT;
    }
    case DAT_IMAGEINFO << 16 | MSG_GET:
      *static_cast<TwImageInfo *>(value) = {{200, 0}, {200, 0}, 0, 0, 0, {}, 0, 0, 0, 0};
      return TWRC_SUCCESS;
    case DAT_IMAGENATIVEXFER << 16 | MSG_GET:
      return transfer(static_cast<HANDLE *>(value));
    case DAT_PENDINGXFERS << 16 | MSG_ENDXFER:
      // Feeders don't know how many sheets they hold.
      static_cast<TwPending *>(value)->count = sheets >> sheet ? 0xffff : 0;
      return sheet == "stuck" ? fail(TWCC_PAPERJAM) : TWRC_SUCCESS;
    case DAT_USERINTERFACE << 16 | MSG_DISABLEDS:
      if (atEnd == "crash") *static_cast<volatile int *>(nullptr) = 0;
      if (atEnd == "hang") Sleep(INFINITE);
      return TWRC_SUCCESS;
    case DAT_IDENTITY << 16 | MSG_CLOSEDS:
      tellState("free");
      return TWRC_SUCCESS;
    case DAT_PENDINGXFERS << 16 | MSG_RESET:
      return TWRC_SUCCESS;
  }
  return TWRC_FAILURE;
}
