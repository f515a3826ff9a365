/*
 * Builds request outcomes, either from the bytes of an answer or from an error found by the
 * client. Only Parse attaches an answer, from which the header, host name, stack trace and body
 * are then read.
 */
#include "online/net/HomeResponse.h"

#include "proto/home.pb.h"

namespace Qel {

HomeOutcome HomeOutcome::Parse(ByteView bytes, int callNumber) {
  const auto answer = std::make_shared<::Home::Response>();
  if (!answer->ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
    return ClientError(::enm::ERROR_SERIALIZE, "the answer can't be read");
  }
  // Empty bytes parse as a valid empty message, so this check is what catches an empty answer.
  if (!answer->has_header()) return ClientError(::enm::ERROR_SERIALIZE, "the answer has no header");

  const ::enm::Result result = answer->header().result();
  HomeOutcome outcome = result == ::enm::SUCCESS
                            ? HomeOutcome(HomeResponseStatus::SUCCESS, result, "")
                            : HomeOutcome(HomeResponseStatus::SERVER_ERROR, result, answer->header().errormessage());
  outcome.answer = answer;
  // The matching number is what lets HomeResponse cast the body to the expected type. The pointer
  // leads into the shared answer, so it stays valid as long as a copy of the outcome exists.
  if (answer->body_case() == callNumber) {
    const auto* field = answer->GetDescriptor()->FindFieldByNumber(callNumber);
    outcome.body = &answer->GetReflection()->GetMessage(*answer, field);
  }
  return outcome;
}

HomeOutcome HomeOutcome::HttpError(::enm::Result result, std::string errorMessage) {
  return {HomeResponseStatus::HTTP_ERROR, result, std::move(errorMessage)};
}

HomeOutcome HomeOutcome::ClientError(::enm::Result result, std::string errorMessage) {
  return {HomeResponseStatus::CLIENT_ERROR, result, std::move(errorMessage)};
}

// Succeeded() looks only at the result, so a cancellation has to carry an error too.
HomeOutcome HomeOutcome::Cancelled() { return {HomeResponseStatus::CANCELLED, ::enm::ERROR_UNKOWN_CLIENT, ""}; }

const ::Home::Header_Res* HomeOutcome::Header() const { return answer ? &answer->header() : nullptr; }

std::string HomeOutcome::HostName() const { return answer ? answer->header().hostname() : ""; }

std::string HomeOutcome::StackTrace() const { return answer ? answer->header().stacktrace() : ""; }

}  // namespace Qel
