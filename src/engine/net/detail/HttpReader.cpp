/*
 * Builds an HttpResponse from the bytes of a connection with Beast's parser. Add queues new bytes
 * in `unread` and feeds them to the parser, which calls back into Parser to store the status,
 * headers and body; what can't be parsed yet waits for the next Add. When the connection ends, End
 * decides whether the answer is complete. An interim response is dropped by starting a new parser,
 * so the stored response is the real one.
 */
#include "engine/net/detail/HttpReader.h"

#include <cctype>

#include <boost/beast/http/basic_parser.hpp>
#include <boost/beast/http/status.hpp>

namespace Qel {
namespace {

namespace http = boost::beast::http;
using boost::beast::error_code;
using Text = boost::beast::string_view;

// For the headers, and for a chunk's size line and trailers.
constexpr uint32_t MaxHeadSize = 64 << 10;

[[noreturn]] void ThrowTooLarge() { throw NetError(NetError::Kind::TooLarge, "the answer is too large"); }

// Beast asserts if it parses the last chunk twice from fewer than five bytes. More bytes must follow anyway.
bool IsAlmostAnEmptyBody(std::string_view chunks) { return chunks.size() == 4 && chunks.starts_with("0\r\n"); }

}  // namespace

// `false` makes it a parser of responses. The overrides run within `put` and `put_eof`.
class HttpReader::Parser final : public http::basic_parser<false> {
 public:
  explicit Parser(size_t maxBodySize) {
    header_limit(MaxHeadSize);
    body_limit(maxBodySize);
  }

  // "100 Continue" and other 1xx responses: the real response follows.
  bool IsInterim() const { return response.status / 100 == 1; }

  HttpResponse response;
  // Empty if the server gave no length, as with a chunked body.
  std::optional<uint64_t> bodySize;

 private:
  size_t Append(Text part) {
    const ByteView bytes = AsBytes(part);
    response.body.insert(response.body.end(), bytes.begin(), bytes.end());
    // Tells Beast that the whole part was consumed.
    return bytes.size();
  }

  void on_response_impl(int status, Text reason, int, error_code&) override {
    response.status = status;
    response.reason = reason;
  }
  void on_field_impl(http::field, Text name, Text value, error_code&) override {
    // Trailers after a chunked body arrive here too, and are ignored.
    if (!is_header_done()) response.headers.Add(name, value);
  }
  void on_body_init_impl(const boost::optional<uint64_t>& size, error_code&) override {
    if (size) bodySize = *size;
  }
  size_t on_body_impl(Text part, error_code&) override { return Append(part); }
  size_t on_chunk_body_impl(uint64_t, Text part, error_code&) override { return Append(part); }

  void on_request_impl(http::verb, Text, Text, int, error_code&) override {}
  void on_header_impl(error_code&) override {}
  void on_chunk_header_impl(uint64_t, Text, error_code&) override {}
  void on_finish_impl(error_code&) override {}
};

HttpReader::HttpReader(size_t maxBodySize) : maxBodySize(maxBodySize), parser(std::make_unique<Parser>(maxBodySize)) {}

// Defined here because the header knows Parser only as an incomplete type, which unique_ptr can't
// delete.
HttpReader::~HttpReader() = default;

void HttpReader::Add(ByteView bytes) {
  gotBytes = true;
  unread.insert(unread.end(), bytes.begin(), bytes.end());
  // The bytes wait in `unread`: after "0\r\n\r", the next Add brings at least "\n", and five bytes
  // can be parsed.
  if (HasHeaders() && parser->chunked() && IsAlmostAnEmptyBody(AsText(unread))) return;

  size_t used = 0;
  error_code error;
  // One `put` may stop after the headers, hence the loop. If "100 Continue" and the real response
  // come together, the first parser takes its part, is replaced, and the new one goes on from
  // `used`. Bytes after the final response stay in `unread`.
  while (used < unread.size() && !error && !parser->is_done()) {
    used += parser->put(boost::asio::const_buffer(unread.data() + used, unread.size() - used), error);
    if (!error && parser->is_done() && parser->IsInterim()) parser = std::make_unique<Parser>(maxBodySize);
  }
  unread.erase(unread.begin(), unread.begin() + static_cast<ptrdiff_t>(used));

  if (error == http::error::body_limit || error == http::error::header_limit) ThrowTooLarge();
  // Not a failure: the unfinished line or header stays in `unread` to be parsed again with more
  // bytes, up to 65,536 of them.
  if (error == http::error::need_more) {
    if (unread.size() > MaxHeadSize) ThrowTooLarge();
  } else if (error) {
    throw NetError(NetError::Kind::Malformed, "the answer is not HTTP: " + error.message());
  }
}

void HttpReader::End(bool inOrder) {
  if (!gotBytes) throw NetError(NetError::Kind::NoAnswer, "the connection ended without an answer");
  error_code error;
  // Completes a body that lasts until the connection ends. If a stated length wasn't reached, this
  // gives an error instead.
  if (inOrder && HasHeaders()) parser->put_eof(error);
  if (error || !IsDone()) throw NetError(NetError::Kind::Interrupted, "the connection ended within the answer");
}

bool HttpReader::HasHeaders() const { return parser->is_header_done(); }

bool HttpReader::IsDone() const { return parser->is_done(); }

// Leftover bytes would be mistaken for the start of the next response.
bool HttpReader::KeepsConnection() const { return IsDone() && parser->keep_alive() && unread.empty(); }

HttpProgress HttpReader::Progress() const { return {parser->response.body.size(), parser->bodySize}; }

HttpResponse& HttpReader::Response() { return parser->response; }

// 404 is "Not Found" to Beast and becomes "NotFound"; a status that Beast doesn't know, such as
// 799, becomes "799".
std::string HttpStatusName(int status) {
  const http::status known = http::int_to_status(static_cast<unsigned>(status));
  if (known == http::status::unknown) return std::to_string(status);
  std::string name = http::obsolete_reason(known);
  // Takes an unsigned char because isalpha is undefined for negative values.
  std::erase_if(name, [](unsigned char c) { return !std::isalpha(c); });
  return name;
}

}  // namespace Qel
