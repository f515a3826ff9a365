#pragma once

#include <memory>
#include <string>

#include "engine/base/Bytes.h"
#include "online/net/AbsentRecord.h"
#include "online/net/HomeResponseException.h"

namespace Qel {

enum class HomeResponseStatus { SUCCESS, HTTP_ERROR, SERVER_ERROR, CLIENT_ERROR, CANCELLED };

// The outcome of a request of any type. Copies share the response.
class HomeOutcome {
 public:
  // What the server sent for the call with this number in the envelope; ERROR_SERIALIZE if it is no answer at all.
  static HomeOutcome Parse(ByteView bytes, int callNumber);
  static HomeOutcome HttpError(::enm::Result result, std::string errorMessage);
  static HomeOutcome ClientError(::enm::Result result, std::string errorMessage);
  static HomeOutcome Cancelled();

  bool Succeeded() const { return result == ::enm::Result{}; }
  bool Failed() const { return !Succeeded(); }
  HomeResponseStatus Status() const { return status; }
  ::enm::Result Result() const { return result; }
  const std::string& ErrorMessage() const { return errorMessage; }
  // Returns the exception to throw if a failure should end the caller's flow.
  HomeResponseException Cause() const { return HomeResponseException(result, errorMessage); }

  // Null, and the two texts empty, unless an answer was read.
  const ::Home::Header_Res* Header() const;
  std::string HostName() const;
  std::string StackTrace() const;

  // Even a success lacks it if the server answered another call.
  bool HasBody() const { return body; }

 protected:
  const ::google::protobuf::Message* body = nullptr;  // within `answer`

 private:
  HomeOutcome(HomeResponseStatus status, ::enm::Result result, std::string errorMessage)
      : status(status), result(result), errorMessage(std::move(errorMessage)) {}

  HomeResponseStatus status;
  ::enm::Result result;
  std::string errorMessage;
  std::shared_ptr<const ::Home::Response> answer;
};

// The outcome of a call whose answer is a Record.
template <class Record>
class HomeResponse : public HomeOutcome {
 public:
  explicit HomeResponse(HomeOutcome outcome) : HomeOutcome(std::move(outcome)) {}

  // Lives as long as this response or a copy. Throws AbsentRecord unless HasBody().
  const Record& Body() const {
    if (!body) throw AbsentRecord("body");
    return static_cast<const Record&>(*body);
  }
};

}  // namespace Qel
