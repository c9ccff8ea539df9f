// Makes a file of what a driver calls a picture: its sizes may be wrong, its memory smaller than they say, or none.
#pragma once
#include <windows.h>
#include <gdiplus.h>
#include <ole2.h>
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <string>
#include <utility>

enum class Saved { yes, notAPicture, notWritten };

/** Where they begin and end, from the start of the header. */
struct Pixels { uint64_t start, end; };

/** Nothing when this is no picture that lies whole in `size` bytes. */
inline Pixels pixelsIn(const BITMAPINFOHEADER &head, uint64_t size) {
  const WORD depth = head.biBitCount;
  const bool isKnown = depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
  const bool hasMasks = head.biCompression == BI_BITFIELDS && (depth == 16 || depth == 32);
  if (!isKnown || (head.biCompression != BI_RGB && !hasMasks)) return {};
  if (head.biSize < sizeof head || head.biSize > sizeof(BITMAPV5HEADER) || head.biClrUsed > 256) return {};
  if (head.biWidth <= 0 || head.biHeight == 0) return {};

  const DWORD colours = head.biClrUsed ? head.biClrUsed : depth <= 8 ? 1u << depth : 0;
  const DWORD masks = hasMasks && head.biSize == sizeof head ? 3 : 0;
  const uint64_t start = head.biSize + (masks + colours) * sizeof(DWORD);
  const uint64_t row = (static_cast<uint64_t>(head.biWidth) * depth + 31) / 32 * 4;
  const uint64_t rows = std::abs(static_cast<int64_t>(head.biHeight));
  if (size < start || (size - start) / row < rows) return {};
  return {start, start + row * rows};
}

struct Piece { const void *from; uint64_t size; };

/** A little at a time: a page can have hundreds of megabytes, which folders on a server don't take at once. */
inline bool writeAll(HANDLE file, Piece piece) {
  constexpr uint64_t MOST = 16 << 20;
  auto from = static_cast<const BYTE *>(piece.from);
  for (DWORD written, left; piece.size; from += written, piece.size -= written) {
    left = static_cast<DWORD>(std::min(piece.size, MOST));
    if (!WriteFile(file, from, left, &written, nullptr) || !written) return false;
  }
  return true;
}

/** The antivirus may still be looking at the file. */
inline bool giveName(const std::wstring &from, const std::wstring &to) {
  for (int attempts = 50; !MoveFileExW(from.c_str(), to.c_str(), 0); Sleep(100)) {
    const DWORD reason = GetLastError();
    if (--attempts == 0 || (reason != ERROR_SHARING_VIOLATION && reason != ERROR_ACCESS_DENIED)) return false;
  }
  return true;
}

/** The file gets its name when it is complete. */
inline bool writeFile(const std::wstring &path, std::initializer_list<Piece> pieces) {
  const std::wstring begun = path + L".part";
  const HANDLE file = CreateFileW(begun.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  const bool isWhole = std::all_of(pieces.begin(), pieces.end(), [&](const Piece &piece) { return writeAll(file, piece); });
  const DWORD reason = GetLastError();
  CloseHandle(file);
  if (isWhole) return giveName(begun, path);
  // A full disk has room again for what becomes of the pages before.
  DeleteFileW(begun.c_str());
  SetLastError(reason);
  return false;
}

/** What a page is written from: a picture that lies whole in its memory. */
struct Page {
  /** With the resolution that counts. */
  BITMAPINFOHEADER head;
  BYTE *bytes;
  Pixels pixels;
};

/** As a photograph, or as a PNG where a pixel is one bit: a tenth of the size, and the core is done with it at once. */
inline bool savePacked(const Page &page, const std::wstring &path) {
  constexpr CLSID JPEG = {0x557cf401, 0x1a04, 0x11d3, {0x9a, 0x73, 0, 0, 0xf8, 0x1e, 0xf3, 0x2e}};
  constexpr CLSID PNG = {0x557cf406, 0x1a04, 0x11d3, {0x9a, 0x73, 0, 0, 0xf8, 0x1e, 0xf3, 0x2e}};
  // In per cent: letters keep their edges.
  ULONG quality = 90;
  constexpr ULONG KIND = Gdiplus::EncoderParameterValueTypeLong;
  const Gdiplus::EncoderParameters settings = {1, {{Gdiplus::EncoderQuality, 1, KIND, &quality}}};
  const bool isBlackAndWhite = page.head.biBitCount == 1;
  const std::wstring file = path + (isBlackAndWhite ? L".png" : L".jpg");
  const auto dpi = static_cast<Gdiplus::REAL>(std::lround(page.head.biXPelsPerMeter * 0.0254));

  // Not into the file: only our own writing tells that a disk is full.
  IStream *packed = nullptr;
  HGLOBAL memory = nullptr;
  if (CreateStreamOnHGlobal(nullptr, TRUE, &packed) != S_OK) return false;
  Gdiplus::Bitmap picture(reinterpret_cast<BITMAPINFO *>(page.bytes), page.bytes + page.pixels.start);
  if (dpi) picture.SetResolution(dpi, dpi);
  STATSTG facts{};
  const auto result = isBlackAndWhite ? picture.Save(packed, &PNG, nullptr) : picture.Save(packed, &JPEG, &settings);
  const bool isSaved = result == Gdiplus::Ok && packed->Stat(&facts, STATFLAG_NONAME) == S_OK &&
                       GetHGlobalFromStream(packed, &memory) == S_OK &&
                       writeFile(file, {{GlobalLock(memory), facts.cbSize.QuadPart}});
  packed->Release();
  return isSaved;
}

/** As it is. */
inline bool saveBitmap(const Page &page, const std::wstring &path) {
  constexpr DWORD FILE_HEAD = sizeof(BITMAPFILEHEADER), HEAD = sizeof page.head;
  const auto [start, end] = page.pixels;
  const auto [from, to] = std::pair(static_cast<DWORD>(FILE_HEAD + start), static_cast<DWORD>(FILE_HEAD + end));
  const BITMAPFILEHEADER fileHead = {0x4d42, to, 0, 0, from};
  return writeFile(path + L".bmp", {{&fileHead, FILE_HEAD}, {&page.head, HEAD}, {page.bytes + HEAD, end - HEAD}});
}

/** Of a resolution: 40 pixels per inch. What is below stands for none. */
constexpr LONG LEAST_PER_METRE = 1575;

inline Saved savePicture(void *picture, uint64_t size, LONG perMetre, const std::wstring &path) {
  Page page = {{}, static_cast<BYTE *>(picture), {}};
  if (!picture || size < sizeof page.head) return Saved::notAPicture;
  memcpy(&page.head, picture, sizeof page.head);
  page.pixels = pixelsIn(page.head, std::min<uint64_t>(size, MAXDWORD - sizeof(BITMAPFILEHEADER)));
  if (!page.pixels.end) return Saved::notAPicture;
  if (page.head.biXPelsPerMeter < LEAST_PER_METRE) page.head.biXPelsPerMeter = perMetre;
  page.head.biYPelsPerMeter = page.head.biXPelsPerMeter;
  return savePacked(page, path) || saveBitmap(page, path) ? Saved::yes : Saved::notWritten;
}

/**
 * Writes the picture of a transfer, whose memory then goes. The file is `path` with the ending of its format. `perMetre` is
 * the resolution that the driver tells beside it, or 0: it counts for pictures that don't tell theirs. After `notWritten`,
 * `GetLastError` tells why.
 */
inline Saved savePage(HANDLE memory, LONG perMetre, const std::wstring &path) {
  if (!memory) return Saved::notAPicture;
  const Saved saved = savePicture(GlobalLock(memory), GlobalSize(memory), perMetre, path);
  const DWORD reason = GetLastError();
  GlobalUnlock(memory);
  GlobalFree(memory);
  SetLastError(reason);
  return saved;
}
