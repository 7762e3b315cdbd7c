#pragma once

#include <QDeadlineTimer>
#include <QString>
#include <QStringList>

// How a program starts, waits and ends, and how it runs other programs.
namespace platform {

QString commandLineArguments();  // all arguments as one text, trimmed

// Returns false if another instance of the program already runs from the same folder. Each instance locks a file in
// that folder. If this is impossible, it locks a file in the user's runtime folder instead. Only instances of the same
// user are then found.
bool claimSingleInstance(const QString& name);

// Ends the program at once, without running a handleCloseRequest() or a destructor. In tests it throws ProgramEnded.
struct ProgramEnded {};
[[noreturn]] void endProgramAtOnce();
void setEndProgramThrows(bool throws);

void waitWithoutEvents(int milliseconds);
void waitWithEvents(int milliseconds);  // timers, repainting and devices go on; the user's input has to wait
// Drops what the user typed and clicked during a long step. Otherwise these keys and clicks would go to the window that
// is open after the step. Text that he typed into a text box stays, unless it is to be dropped, too.
enum class TypedText { Keep, Drop };
void discardPendingInput(TypedText typedText = TypedText::Keep);
// Lets what the user typed and clicked during a long step take effect at once, even in the middle of a wait.
void handlePendingInput();
// Divides the times of waitWithoutEvents(), waitWithEvents() and scaledTime(), so that tests get through prescribed
// pauses quickly.
void divideWaitsBy(int factor);
int scaledTime(int milliseconds);

// Runs a program in its own folder and returns when it has ended. Each argument arrives as it is, even with blanks.
[[nodiscard]] bool runProgram(const QString& file, const QStringList& arguments);

// Returns the time until which a mouse press may still belong to the double click that started this program. The first
// click was enough to start it, so such a press is not meant for this program. The time lies in the past if the program
// was not started by runProgram().
QDeadlineTimer launchClickDeadline();

}  // namespace platform
