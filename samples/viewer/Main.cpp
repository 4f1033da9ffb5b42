// The viewer that the engine starts when a host asks for a debug log: prints it as an indented text.

#include "foundation/BinaryXmlFormat.h"

#include <iostream>

namespace {

class CLogPrinter {
public:
	explicit CLogPrinter(std::u16string_view fileName)
		: file(fileName, TFileMode::Read), archive(file, TArchiveDirection::Loading)
	{
		CBinaryXmlHeader header;
		archive.Read(&header, sizeof(header));
		archive.Seek(header.StringTableOffset);
		texts.SerializeStringTable(archive);
		archive.Seek(sizeof(header));
	}

	void Print()
	{
		for (int depth = 0;;) {
			const char tag = archive.ReadValue<char>();
			if (tag != 'c')
				printElement(depth++, tag == 'n');
			else if (--depth == 0)
				return;
		}
	}

private:
	CFile file;
	CArchive archive;
	CBinaryXmlFormat texts{TArchiveDirection::Loading};

	int readNumber(int bytes)
	{
		int number = 0;
		for (int i = 0; i < bytes; ++i)
			number |= archive.ReadValue<std::uint8_t>() << 8 * i;
		return number;
	}
	std::string readText() { return Utf8Str(texts.LoadedStrings().at(readNumber(3))); }

	// Nodes have a title. What they know stands in elements without one, as a name and a value.
	void printElement(int depth, bool isNode)
	{
		const std::string name = readText();
		const int attributeCount = readNumber(1);
		std::cout << std::string(2 * depth, ' ') << (isNode ? readText() : "");
		for (int i = 0; i < attributeCount; ++i) {
			const bool isText = archive.ReadValue<char>() == 's';
			const std::string attribute = readText();
			const int highByte = readNumber(1), value = readNumber(3) | highByte << 24;
			const std::string text = isText ? Utf8Str(texts.LoadedStrings().at(value)) : std::to_string(value);
			if (attribute == "Name")
				std::cout << text << ": ";
			else if (attribute == "Value")
				std::cout << text;
		}
		std::cout << "\n";
	}
};

} // namespace

int main(int count, char** arguments)
{
	if (count != 2) {
		std::cerr << "usage: XMLViewer.exe LOG\n";
		return 2;
	}
	try {
		CLogPrinter(UnicodeStr(arguments[1])).Print();
		return 0;
	} catch (const std::exception& exception) {
		std::cerr << exception.what() << "\n";
		return 1;
	}
}
