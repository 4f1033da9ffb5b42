#pragma once

#include "base/File.h"
#include "base/UnicodeString.h"

#include <gtest/gtest.h>

#include <map>

// A debug log as a tree, for tests that look at what a component wrote. Reads the file byte by byte, as the viewer
// does.
struct CLogElement {
	std::string Name;
	std::string Title;
	std::vector<std::pair<std::string, std::string>> Attributes; // numbers in decimal
	std::vector<CLogElement> Children;

	std::string Attribute(std::string_view name) const
	{
		for (const auto& [key, value] : Attributes) {
			if (key == name)
				return value;
		}
		return "(none)";
	}

	// The value of an attribute, link or node link with this name, as the viewer shows them.
	std::string Value(std::string_view name) const
	{
		for (const CLogElement& child : Children) {
			if (child.Title.empty() && child.Attribute("Name") == name)
				return child.Attribute("Value");
		}
		return "(none)";
	}

	// The first node below this one, at any depth, with the name or title.
	const CLogElement* Find(std::string_view nameOrTitle) const
	{
		for (const CLogElement& child : Children) {
			if (!child.Title.empty() && (child.Name == nameOrTitle || child.Title == nameOrTitle))
				return &child;
			if (const CLogElement* found = child.Find(nameOrTitle))
				return found;
		}
		return nullptr;
	}

	// What the viewer shows below a node: "Lexeme[cat] { IsFlective=yes; … }; …".
	std::string Summary() const
	{
		std::string text;
		for (const CLogElement& child : Children) {
			if (!text.empty())
				text += "; ";
			if (child.Title.empty())
				text += child.Attribute("Name") + "=" + child.Attribute("Value");
			else
				text += child.Name + (child.Title == child.Name ? "" : "[" + child.Title + "]") + " { " +
				        child.Summary() + " }";
		}
		return text;
	}

	// One line an element: nodes as "Name[Title]", elements as "Name", then attributes, then children in braces.
	std::string Text() const
	{
		std::string text = Title.empty() || Title == Name ? Name : Name + "[" + Title + "]";
		for (const auto& [key, value] : Attributes)
			text += " " + key + "=" + value;
		if (!Children.empty()) {
			text += " {";
			for (const CLogElement& child : Children)
				text += " " + child.Text() + ";";
			text += " }";
		}
		return text;
	}
};

class CXmlLogReader {
public:
	static constexpr int WholeTree = INT_MAX;

	// What lies deeper is read as well, but not kept.
	explicit CXmlLogReader(std::u16string_view fileName, int depth = WholeTree)
	{
		CFile file(fileName, TFileMode::Read);
		bytes.resize(file.GetLength());
		file.Read(bytes.data(), static_cast<int>(bytes.size()));
		readStrings();
		position = 96;
		root = readElement(depth);
		EXPECT_EQ(position, number(88, 8)) << "the string table follows the records";
	}

	const CLogElement& Root() const& { return root; }
	CLogElement Root() && { return std::move(root); }
	const std::vector<std::string>& Strings() const { return strings; }

private:
	std::vector<std::uint8_t> bytes;
	std::size_t position = 0;
	std::vector<std::string> strings;
	CLogElement root;

	std::uint64_t number(std::size_t at, int size) const
	{
		std::uint64_t result = 0;
		for (int i = size; i-- > 0;)
			result = result << 8 | bytes.at(at + i);
		return result;
	}
	std::uint64_t next(int size) { return number(std::exchange(position, position + size), size); }

	std::string textAt(std::size_t at, std::size_t length) const
	{
		std::u16string text;
		for (std::size_t i = 0; i < length; ++i)
			text += static_cast<char16_t>(number(at + 2 * i, 2));
		return Utf8Str(text);
	}

	void readStrings()
	{
		EXPECT_EQ(textAt(0, 32), std::string("Quorvel binary XML") + std::string(14, '\0'));
		EXPECT_EQ(number(64, 4), 1);
		position = number(88, 8);
		const std::size_t totalSize = next(4);
		const std::size_t count = next(4);
		const std::size_t begin = position;
		while (strings.size() < count) {
			const std::size_t length = next(2) - 1;
			strings.push_back(textAt(position, length));
			position += 2 * length;
			EXPECT_EQ(next(2), 0);
		}
		EXPECT_EQ(position - begin, totalSize);
	}

	CLogElement readElement(int depth)
	{
		CLogElement element;
		const char tag = static_cast<char>(next(1));
		EXPECT_TRUE(tag == 'n' || tag == 'a') << tag;
		element.Name = strings.at(next(3));
		const std::size_t attributeCount = next(1);
		if (tag == 'n')
			element.Title = strings.at(next(3));
		for (std::size_t i = 0; i < attributeCount; ++i)
			element.Attributes.push_back(readAttribute());
		while (bytes.at(position) != 'c') {
			if (depth > 0)
				element.Children.push_back(readElement(depth - 1));
			else
				passElement();
		}
		++position;
		return element;
	}

	// Without a look at its texts, which takes nearly all the time.
	void passElement()
	{
		constexpr std::size_t stringSize = 3, attributeSize = 8;
		const bool isNode = next(1) == 'n';
		position += stringSize;
		const std::size_t attributeCount = next(1);
		position += (isNode ? stringSize : 0) + attributeCount * attributeSize;
		while (bytes.at(position) != 'c')
			passElement();
		++position;
	}

	std::pair<std::string, std::string> readAttribute()
	{
		const char kind = static_cast<char>(next(1));
		EXPECT_TRUE(kind == 's' || kind == 'i') << kind;
		std::string name = strings.at(next(3));
		const std::uint64_t highByte = next(1);
		const std::uint32_t value = static_cast<std::uint32_t>(next(3) | highByte << 24);
		return {std::move(name), kind == 's' ? strings.at(value) : std::to_string(static_cast<std::int32_t>(value))};
	}
};
