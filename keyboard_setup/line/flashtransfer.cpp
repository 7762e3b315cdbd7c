#include "keyboard_setup/line/flashtransfer.h"

#include "platform/numbers.h"

namespace keyboard_setup {
namespace {

constexpr auto readBackDiffers = Message{243};

using flash::blockLength;
const QByteArray readOperation = "0FB0", enableOperation = "0FB1", writeOperation = "0FB3";
const QByteArray dataPrefix = "\x0F\x02";

class Transfer {
 public:
  Transfer(PosLine& line, Progress& progress) : line_(line), progress_(progress) {}

  template <class Work>
  std::optional<TransferError> run(const QString& operationName, Work work) {
    const bool wasOpen = line_.port.isOpen();
    if (!wasOpen)
      line_.openPort();
    std::optional<TransferError> error;
    try {
      const Operation operation(progress_, operationName, flash::size / blockLength);
      retryFirstTimeout([this] { line_.checkKeyboardReady(); });
      work();
      setMode(KeyboardMode::Normal);
    } catch (const Failure& failure) {
      error = {failure.message, writeAddress_};
      line_.sendModeWithoutWaiting(KeyboardMode::AfterFailure);
    }
    if (!wasOpen)
      line_.closePort();
    return error;
  }

  void writeConfiguration(const FlashImage& image, const ConfirmDevices& confirmDevices) {
    if (confirmDevices) {
      const QByteArray deviceCodes = readDeviceCodes();
      stopIfAborted();
      if (!confirmDevices(deviceCodes))
        return;
    }
    setMode(KeyboardMode::Programming);
    for (const flash::Segment& segment : flash::configurationSegments) {
      for (int address = segment.start - segment.start % blockLength; address < segment.end(); address += blockLength) {
        writeAddress_.reset();
        const QByteArray block = mergedBlock(image, address, segment);
        if (blocksDone_ == 0)
          stopIfAborted();  // the keyboard still has its whole former configuration
        writeAddress_ = address;
        writeAndVerify(address, block);
        advanceProgress();
      }
    }
  }

  void read(Readout& readout) {
    readout.deviceCodes = readDeviceCodes();
    setMode(KeyboardMode::Programming);
    for (int address = 0; address < flash::size; address += blockLength) {
      std::ranges::copy(readFullBlock(address), readout.image.begin() + address);
      advanceProgress();
    }
  }

 private:
  // Runs a step, and repeats it after a time-out: an answer stayed incomplete, or the flash data did not arrive in
  // time. Only the first time-out in a transfer is forgiven; the second one ends the transfer.
  template <class Step>
  std::invoke_result_t<Step> retryFirstTimeout(Step step) {
    try {
      return step();
    } catch (const Failure& failure) {
      if ((failure.message != lineTimedOut && failure.message != dataTimedOut) || std::exchange(hasRetried_, true))
        throw;
    }
    return step();
  }

  QByteArray readDeviceCodes() {
    return retryFirstTimeout([this] { return line_.readDeviceCodes(); });
  }

  void setMode(KeyboardMode mode) {
    retryFirstTimeout([&] { line_.setMode(mode); });
  }

  void runFlashCommandWithRetry(const QByteArray& operation) {
    retryFirstTimeout([&] { line_.runFlashCommand(operation); });
  }

  QByteArray readBlock(int address) {
    runFlashCommandWithRetry(readOperation +
                             (platform::upperHex(address, 4) + platform::upperHex(blockLength, 2)).toLatin1());
    const QByteArray data = retryFirstTimeout([this] { return line_.waitForFlashData(); });
    if (!data.startsWith(dataPrefix))
      throw Failure(malformedReply);
    return data.sliced(dataPrefix.size());
  }

  QByteArray readFullBlock(int address) {
    const QByteArray block = readBlock(address);
    if (block.size() != blockLength)
      throw Failure(malformedReply);
    return block;
  }

  // Returns the block that is to be written at this address. If the segment covers only a part of the block, the other
  // bytes are taken from the keyboard.
  QByteArray mergedBlock(const FlashImage& image, int address, const flash::Segment& segment) {
    const bool coversBlock = segment.contains(address) && segment.contains(address + blockLength - 1);
    QByteArray block = coversBlock ? QByteArray(blockLength, '\0') : readFullBlock(address);
    for (int offset = 0; offset < blockLength; ++offset) {
      if (segment.contains(address + offset))
        block[offset] = char(image[address + offset]);
    }
    return block;
  }

  void writeAndVerify(int address, const QByteArray& block) {
    // Each write has to be enabled right before, and so does its repetition.
    retryFirstTimeout([&] {
      line_.runFlashCommand(enableOperation);
      line_.runFlashCommand(writeOperation + platform::upperHex(address, 4).toLatin1() + block.toHex().toUpper());
    });
    if (readBlock(address) != block)
      throw Failure(readBackDiffers);
  }

  void advanceProgress() {
    progress_.setProgress(++blocksDone_);
    stopIfAborted();
  }

  void stopIfAborted() const {
    if (progress_.isAborted())
      throw Failure(userAborted);
  }

  PosLine& line_;
  Progress& progress_;
  int blocksDone_ = 0;
  bool hasRetried_ = false;
  std::optional<int> writeAddress_;
};

}  // namespace

std::optional<TransferError> writeConfiguration(PosLine& line, const FlashImage& image, Progress& progress,
                                                const QString& operationName, const ConfirmDevices& confirmDevices) {
  Transfer transfer(line, progress);
  return transfer.run(operationName, [&] { transfer.writeConfiguration(image, confirmDevices); });
}

std::optional<TransferError> readFlash(PosLine& line, Readout& readout, Progress& progress,
                                       const QString& operationName) {
  Transfer transfer(line, progress);
  return transfer.run(operationName, [&] { transfer.read(readout); });
}

}  // namespace keyboard_setup
