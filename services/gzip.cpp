#include "services/gzip.h"

#define ZLIB_CONST
#include <zlib.h>

namespace Qorvel::Qdk::Services::Common {

std::string Gzip(std::string_view bytes) {
  constexpr int GzipFormat = 16;  // added to the size of the window
  constexpr int DefaultMemory = 8;
  z_stream stream{};
  deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + GzipFormat, DefaultMemory,
               Z_DEFAULT_STRATEGY);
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

}  // namespace Qorvel::Qdk::Services::Common
