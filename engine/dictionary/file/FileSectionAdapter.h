#pragma once

#include "base/File.h"

// One section of a larger file as a file of its own: positions count from the section's first byte, and reading stops
// at its end.
class CFileSectionAdapter : public CBaseFile {
public:
	// The section reaches to the end of the file.
	static constexpr std::int64_t UnknownLength = -1;

	// The file stands at the section's first byte. It stays with its owner, who closes it.
	void Attach(CBaseFile& file, std::int64_t length = UnknownLength);

	CUnicodeString GetFileName() const override;
	int Read(void* buffer, int size) override;
	void Write(const void* buffer, int size) override;
	std::int64_t GetPosition() const override;
	std::int64_t Seek(std::int64_t offset, TSeekFrom from) override;
	void SetLength(std::int64_t length) override;
	std::int64_t GetLength() const override;
	void Abort() noexcept override { file = nullptr; }
	void Flush() override { attachedFile().Flush(); }
	void Close() override { Abort(); }

private:
	CBaseFile* file = nullptr;
	std::int64_t origin = 0; // of the section in the file
	std::int64_t length = UnknownLength;
	std::int64_t position = 0;

	CBaseFile& attachedFile() const;
};
