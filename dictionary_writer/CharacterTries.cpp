#include "dictionary_writer/CharacterTries.h"

namespace DictionaryWriter {

constexpr int ReferenceWidth = 30; // beside it a node says whether it has several values, and whether it is a leaf

CLabel CCharacterTrie::AddTo(CImage& image) const
{
	CRecord root;
	writeNode(image, root, texts.begin(), texts.end(), 0);
	return image.Add(root);
}

// A node for texts that begin alike, up to the depth.
void CCharacterTrie::writeNode(CImage& image, CRecord& record, TIterator begin, TIterator end, std::size_t depth) const
{
	if (begin == end) {
		record.Reference({}, ReferenceWidth).Flag(false).Flag(true);
		return;
	}
	if (begin->first.size() == depth && std::next(begin) == end) {
		writeLeaf(image, record, begin->second);
		return;
	}

	// The text that ends here comes first: it goes on with the character 0.
	const auto characterOf = [depth](TIterator text) {
		return text->first.size() == depth ? u'\0' : text->first[depth];
	};
	std::vector<TIterator> children; // where the texts of each child begin
	for (TIterator text = begin; text != end; ++text) {
		if (children.empty() || characterOf(children.back()) != characterOf(text))
			children.push_back(text);
	}
	CRecord block;
	block.Int16(static_cast<std::int32_t>(children.size()));
	for (const TIterator child : children)
		block.Int16(characterOf(child));
	if (children.size() % 2 == 0)
		block.Int16(0);
	children.push_back(end);
	for (std::size_t i = 0; i + 1 < children.size(); ++i) {
		block.BeginEntry();
		if (characterOf(children[i]) == 0)
			writeLeaf(image, block, children[i]->second);
		else
			writeNode(image, block, children[i], children[i + 1], depth + 1);
	}
	record.Reference(image.Add(block), ReferenceWidth).Flag(false).Flag(false);
}

void CCharacterTrie::writeLeaf(CImage& image, CRecord& record, const std::vector<CValue>& values) const
{
	CRecord list;
	if (values.size() > 1)
		list.Int32(static_cast<std::int32_t>(values.size()));
	for (const CValue& value : values) {
		if (width == TValues::Short) {
			list.Int16(value.First.Number());
			continue;
		}
		value.First.WriteTo(list);
		if (width == TValues::Pair)
			value.Second.WriteTo(list);
	}
	record.Reference(image.Add(list), ReferenceWidth).Flag(values.size() > 1).Flag(true);
}

} // namespace DictionaryWriter
