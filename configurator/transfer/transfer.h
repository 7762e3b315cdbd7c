#pragma once

#include <optional>

#include "configurator/transfer/dataloss.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// Transfers of the session's configuration. The result 0 means success. After any other result, the log or a message
// box has named the error.
namespace configurator {

constexpr int NotComplete = -2;
constexpr int RecordsMissing = -3;  // some records are missing or incomplete; everything else was transferred

// Reads the chosen data from the register into the configuration. The new files replace the old ones all at once, or
// not at all if the download is aborted.
ResultCode downloadFromRegister(Session& session, const Groups& groups, TransferProgress& progress,
                                std::span<const Step> steps = transferSteps());

// Sends the chosen files to the register. A result above 0 means that the upload ended before it sent any file.
// `knownLosses` is the result of findUploadLosses(), if the caller has called it to warn the user.
// nullopt: the upload finds out itself what the register will lose.
ResultCode uploadToRegister(Session& session, const Groups& groups, TransferProgress& progress,
                            std::span<const Step> steps = transferSteps(), std::optional<DataLosses> knownLosses = {});

// Finds out what an upload would destroy on the register, because the user is asked about this before the upload.
// Throws NoAnswerError if the register does not answer a question.
DataLosses findUploadLosses(Session& session, const Groups& groups, std::span<const Step> steps = transferSteps());

// Fills a new configuration with the files of the model's default configuration.
ResultCode createFilesFromDefault(Session& session, const Groups& groups, TransferProgress& progress,
                                  std::span<const Step> steps = transferSteps());

}  // namespace configurator
