/*
 * Keeps scripted answers and a log of calls in one object for the whole program. An entry calls
 * ask, which logs the call while recording is on and then takes the oldest answer queued for that
 * entry; without one the entry does its real work. Nothing here locks, so calls must not overlap
 * between threads.
 */
#include "outside/switchboard/switchboard.h"

#include "runtime/core/text.h"

#include <QHash>

#include <deque>

namespace switchboard {

namespace {

struct planned
{
    scripted answer;
    int times;
};

struct board
{
    QHash<QString, std::deque<planned>> answers;
    bool recording = false;
    QStringList calls;
    std::vector<std::function<void()>> resets;
};

board &the_board()
{
    static board only;
    return only;
}

struct shown
{
    QString operator()(int number) const { return QString::number(number); }
    QString operator()(const QString &text) const { return text; }
    QString operator()(const QByteArray &gbk) const { return rt::from_gbk(gbk); }
    QString operator()(secret) const { return "*"; }
};

} // namespace

QString argument::text() const { return std::visit(shown(), held_); }

void answer(const QString &entry, const scripted &what, int times) { the_board().answers[entry].push_back({what, times}); }

void record(bool on) { the_board().recording = on; }

QStringList calls() { return the_board().calls; }

// The recording switch and the actions themselves stay, so the actions run again at each reset.
void reset()
{
    board &now = the_board();
    now.answers.clear();
    now.calls.clear();
    for (const auto &action : now.resets) action();
}

std::optional<scripted> ask(const char *entry, const arguments &given)
{
    board &now = the_board();
    if (now.recording) {
        QStringList texts;
        for (const argument &one : given) texts << one.text();
        now.calls << entry + ("(" + texts.join(',')) + ")";
    }
    if (now.answers.isEmpty()) return {};
    const auto waiting = now.answers.find(entry);
    if (waiting == now.answers.end() || waiting->empty()) return {};

    planned &next = waiting->front();
    // Copied first, because pop_front destroys what next refers to. With times at 2, the first
    // call leaves 1 and the second removes the answer.
    const scripted answer = next.answer;
    if (--next.times < 1) waiting->pop_front();
    return answer;
}

void at_reset(std::function<void()> action) { the_board().resets.push_back(std::move(action)); }

} // namespace switchboard
