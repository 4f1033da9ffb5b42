#include "base/Process.h"

#include "base/Error.h"
#include "base/Path.h"
#include "base/UnicodeString.h"

#include <cerrno>
#include <fcntl.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace Brindle {

// A process of its own, which the system cleans up after: its parent is gone at once. An error of the start comes back
// through the pipe, which the program keeps open until it ends. Between fork and exec only system calls are safe.
[[noreturn]] static void startOrphan(char* const* arguments, int errorPipe)
{
	setsid();
	fcntl(errorPipe, F_SETFD, 0);
	const pid_t child = fork();
	if (child == 0)
		execv(arguments[0], arguments);
	if (child <= 0) {
		const int error = errno;
		[[maybe_unused]] const ssize_t written = write(errorPipe, &error, sizeof(error));
	}
	_exit(0);
}

// 0 once the program has ended, or has had the time to open its files.
static int awaitStartError(int errorPipe)
{
	constexpr int StartUpMilliseconds = 1000;
	pollfd watched = {errorPipe, POLLIN, 0};
	while (poll(&watched, 1, StartUpMilliseconds) < 0 && errno == EINTR) {
	}
	int error = 0;
	return (watched.revents & POLLIN) != 0 && read(errorPipe, &error, sizeof(error)) > 0 ? error : 0;
}

static void checkSystem(int error, std::u16string_view program)
{
	if (error == ENOMEM)
		ThrowMemoryException();
	if (error != 0)
		throw CFileException::FromSystem(error, program);
}

void StartProcess(std::u16string_view program, std::initializer_list<std::u16string_view> arguments)
{
	std::vector<std::string> texts = {NativePath(program)};
	for (const std::u16string_view argument : arguments)
		texts.push_back(Utf8Str(argument));
	std::vector<char*> pointers;
	for (std::string& text : texts)
		pointers.push_back(text.data());
	pointers.push_back(nullptr);

	int errorPipe[2];
	checkSystem(pipe2(errorPipe, O_CLOEXEC) < 0 ? errno : 0, program);
	const pid_t middle = fork();
	if (middle == 0)
		startOrphan(pointers.data(), errorPipe[1]);
	int error = middle < 0 ? errno : 0;
	close(errorPipe[1]);
	if (middle > 0) {
		while (waitpid(middle, nullptr, 0) < 0 && errno == EINTR) {
		}
		error = awaitStartError(errorPipe[0]);
	}
	close(errorPipe[0]);
	checkSystem(error, program);
}

std::uint64_t GetProcessUserTime()
{
	rusage usage;
	Verify(getrusage(RUSAGE_SELF, &usage) == 0, "the system does not tell the time of its own process");
	return std::uint64_t{10'000'000} * usage.ru_utime.tv_sec + std::uint64_t{10} * usage.ru_utime.tv_usec;
}

} // namespace Brindle
