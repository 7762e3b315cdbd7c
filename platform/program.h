#pragma once

#include <QDeadlineTimer>
#include <QString>
#include <QStringList>

// A program's own life, and the programs that it starts.
namespace platform {

QString commandLine();  // all arguments as one text, trimmed

// True for the first copy that anybody runs from the program's folder; the claim lasts until the program ends.
bool claimSingleCopy(const QString& name);

// Ends the program at once: no window's closing command runs and nothing more is written. Tests catch ProgramEnded.
struct ProgramEnded {};
[[noreturn]] void endProgram();
void setEndProgramThrows(bool throws);

void pause(int milliseconds);           // nothing runs meanwhile
void waitWithEvents(int milliseconds);  // timers, repainting and devices go on, the user's input is held back
// Drops what the user typed and clicked during a long step: held back, it would hit whatever is there afterwards.
void forgetInput();
// Divides every pause and wait; tests that would sit through prescribed pauses raise it.
void setClockSpeed(int factor);
int scaledTime(int milliseconds);

// Runs a program in its own folder with arguments that nothing splits, and returns when it has ended. False when it
// could not be started.
[[nodiscard]] bool runProgram(const QString& file, const QStringList& arguments);

// Tells a program that runProgram() has started how long the second press of the double click on its button may come.
QDeadlineTimer startingClick();

}  // namespace platform
