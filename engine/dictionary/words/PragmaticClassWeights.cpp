#include "dictionary/words/PragmaticClassWeights.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/PragmaticClass.h"

#include <charconv>
#include <cmath>
#include <numeric>

void ResetPragmaticClassWeights(CPragmaticClassWeights& weights, const CSemanticDictionary& dictionary)
{
	weights.weights.assign(dictionary.PragmaticClasses().Count(), 0.0);
}

// Takes over the size of the other weights too, so these need no reset before.
void CPragmaticClassWeights::Assign(const CPragmaticClassWeights& other)
{
	Verify(!other.weights.empty(), "the weights are not set up");
	weights = other.weights;
}

void CPragmaticClassWeights::AddScaled(const CPragmaticClassWeights& other, double factor)
{
	Verify(weights.size() == other.weights.size(), "the weights are not for the same classes");
	for (std::size_t i = 0; i < weights.size(); ++i)
		weights[i] += factor * other.weights[i];
}

bool CPragmaticClassWeights::Normalize(double threshold)
{
	const double sum = std::accumulate(weights.begin(), weights.end(), 0.0);
	// Written as a negation so that a sum that is not a number is refused as well. The test for a
	// positive sum prevents a division by 0 when the threshold is 0. Weights 1 and 3 with
	// threshold 2 have the sum 4 and become 0.25 and 0.75.
	if (!(sum > 0 && sum >= threshold))
		return false;
	const double factor = 1 / sum;
	for (double& weight : weights)
		weight *= factor;
	return true;
}

void CPragmaticClassWeights::Serialize(CArchive& archive, const CSemanticDictionary& dictionary)
{
	// Classes that the archive does not mention keep the weight 0 from this reset.
	if (archive.IsLoading())
		ResetPragmaticClassWeights(*this, dictionary);
	Verify(Count() == dictionary.PragmaticClasses().Count(), "the weights belong to another dictionary");
	std::int32_t count = Count();
	archive.SerializeInt32(count);
	// The count may differ from that of this dictionary, so it is checked against the size of one
	// record, 4 bytes of identifier and 8 of weight, before the loop relies on it.
	if (archive.IsLoading())
		archive.CheckCount(count, sizeof(std::int32_t) + sizeof(double));
	for (std::int32_t i = 0; i < count; ++i) {
		auto pragmaticClass = static_cast<std::uint16_t>(i);
		// When storing, this writes the class i. When loading, it replaces i by the number that
		// the class has in this dictionary, which may be another one.
		dictionary.SerializePragmaticClassNumber(archive, pragmaticClass);
		if (archive.IsStoring()) {
			archive.WriteValue(weights[i]);
			continue;
		}
		const auto weight = archive.ReadValue<double>();
		archive.Check(std::isfinite(weight));
		// The weight has been read by now even if its class is dropped, so the next record starts
		// at the right place.
		if (pragmaticClass < weights.size())
			weights[pragmaticClass] = weight;
	}
}

CUnicodeString CPragmaticClassWeights::ToText(double weight)
{
	char text[32];
	// The text is not zero-terminated, so its length comes from the end pointer. 0.12345 gives
	// "0.123" and 1234.5 gives "1.23e+03".
	const std::to_chars_result end = std::to_chars(text, std::end(text), weight, std::chars_format::general, 3);
	return UnicodeStr(std::string_view(text, end.ptr - text));
}

void CPragmaticClassWeights::WriteToXmlLog(CXmlLog& log, const CSemanticDictionary& dictionary,
                                           std::u16string_view nodeName) const
{
	const CObjectList<CPragmaticClass>& classes = dictionary.PragmaticClasses();
	// Checked before the log is asked, so weights of another dictionary are noticed even when
	// logging is off.
	Verify(Count() == classes.Count(), "the weights belong to another dictionary");
	if (!log.IsEnabled())
		return;
	log.OpenNode(nodeName);
	for (int i = 0; i < Count(); ++i) {
		const CObjectDebugInfo& info = dictionary.GetDebugInfo().GetObjectDebugInfo(classes.Ids()[i]);
		log.AddStringAttribute(info.Name(), ToText(weights[i]));
	}
	log.CloseNode();
}

// Selection spreads upwards only. If class 9 has the ancestors 4 and 1 and is a member, 4 is
// contained too; if only 4 is a member, 9 is not.
bool CPragmaticClassSet::Contains(std::uint16_t pragmaticClass) const
{
	if (members.Contains(pragmaticClass))
		return true;
	if (dictionary == nullptr)
		return false;
	for (int member = members.FindNext(0); member >= 0; member = members.FindNext(member + 1)) {
		const std::span<const std::uint16_t> ancestors = dictionary->PragmaticClasses()[member]->GetAncestors();
		if (std::ranges::find(ancestors, pragmaticClass) != ancestors.end())
			return true;
	}
	return false;
}

// Keeps the rule that no member stands above another. A class already implied by a member is left
// out, and a new one pushes out its ancestors: adding 4 and then its descendant 9, or 9 and then
// 4, leaves just 9.
void CPragmaticClassSet::Add(std::uint16_t pragmaticClass)
{
	Verify(dictionary != nullptr, "the set belongs to no dictionary");
	if (Contains(pragmaticClass))
		return;
	const CObjectList<CPragmaticClass>& classes = dictionary->PragmaticClasses();
	const CPragmaticClass* record = pragmaticClass < classes.Count() ? classes[pragmaticClass] : nullptr;
	Verify(record != nullptr, "the dictionary has no such pragmatic class");
	members.Add(pragmaticClass);
	for (const std::uint16_t ancestor : record->GetAncestors())
		members.Remove(ancestor);
}

void CPragmaticClassSet::AddAll(std::span<const std::uint16_t> pragmaticClasses)
{
	for (const std::uint16_t pragmaticClass : pragmaticClasses)
		Add(pragmaticClass);
}

void CPragmaticClassSet::GetMembers(CArray<std::uint16_t>& found) const
{
	found.clear();
	for (int member = members.FindNext(0); member >= 0; member = members.FindNext(member + 1))
		found.push_back(static_cast<std::uint16_t>(member));
}

void CPragmaticClassSet::WriteToXmlLog(CXmlLog& log, std::u16string_view title) const
{
	if (!log.IsEnabled())
		return;
	log.OpenGenericNode(title);
	CArray<std::uint16_t> found;
	GetMembers(found);
	// Only Add creates members and it demands a dictionary, so the pointer is not null inside this
	// loop. A set without a dictionary is empty and writes a bare node.
	for (const std::uint16_t pragmaticClass : found)
		AddFlagAttribute(log, dictionary->PragmaticClasses()[pragmaticClass]->GetName(), true);
	log.CloseNode();
}
