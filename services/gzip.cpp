/*
 * Packs bytes into the gzip format in one step and unpacks them piece by piece, so that the
 * unpacked size can be held to a limit. Both functions work in memory with a zlib stream of their
 * own and share no state.
 */
#include "services/gzip.h"

#include <array>

#define ZLIB_CONST
#include <zlib.h>

namespace Qorvel::Qdk::Services::Common {

namespace {

constexpr int GzipFormat = 16;  // added to the size of the window

}  // namespace

std::string Gzip(std::string_view bytes) {
  constexpr int DefaultMemory = 8;
  z_stream stream{};
  deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + GzipFormat, DefaultMemory,
               Z_DEFAULT_STRATEGY);
  // The bound is asked for after the stream is set up, so it covers the gzip header too, and a
  // single deflate call can finish.
  std::string compressed(deflateBound(&stream, bytes.size()), '\0');
  stream.next_in = reinterpret_cast<const Bytef*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = reinterpret_cast<Bytef*>(compressed.data());
  stream.avail_out = static_cast<uInt>(compressed.size());
  deflate(&stream, Z_FINISH);
  compressed.resize(stream.total_out);
  deflateEnd(&stream);
  return compressed;
}

std::optional<std::string> Gunzip(std::string_view bytes, std::size_t limit) {
  z_stream stream{};
  inflateInit2(&stream, MAX_WBITS + GzipFormat);
  stream.next_in = reinterpret_cast<const Bytef*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  std::string unpacked;
  int state = Z_OK;
  // Input that is cut short ends the loop with an error state once inflate can't go on. The size
  // passes the limit by one part at most.
  while (state == Z_OK && unpacked.size() <= limit) {
    std::array<char, 16384> part;
    stream.next_out = reinterpret_cast<Bytef*>(part.data());
    stream.avail_out = part.size();
    state = inflate(&stream, Z_NO_FLUSH);
    unpacked.append(part.data(), part.size() - stream.avail_out);
  }
  inflateEnd(&stream);
  if (state != Z_STREAM_END || unpacked.size() > limit) return {};
  return unpacked;
}

}  // namespace Qorvel::Qdk::Services::Common
