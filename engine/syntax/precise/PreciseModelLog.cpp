/*
 * Writes a precise model to an XML log as one node, with its levels, forms and slots inside. The
 * node is opened first and closed last, so whatever the helpers write in between becomes its
 * content, in the order of the calls. Objects that several models share are written as links or
 * under a key, and a link to a level leads to the node of that level because both take their title
 * and key from the same two functions. The two writers of whole nodes return at once when the log
 * is off; the helpers and the level link make no such check.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/GenericListLog.h"
#include "syntax/precise/PreciseModel.h"

namespace {

void writeFormLink(CXmlLog& log, const CSyntForm& form, std::u16string_view name = {})
{
	WriteDictionaryObjectToXML(log, CSemanticDictionary::Of(&form), TDictionaryObjectType::SyntForm,
	                           GetObjectId(&form, &form), name);
}

void writeModelWords(CXmlLog& log, const CPreciseModel& model)
{
	const CGenericModel& generic = *model.GenericModel;
	if (generic.Arcs.size() > 1)
		WriteNumberSetAttribute(log, model.CoreSet, u"CoreSet");
	// The model holds indices into the tables of its generic model, not dictionary numbers, so
	// classes and lexemes alike are looked up there before they are written.
	WriteGenericList(log, u"LexicalClasses", model.LexicalClasses, [&](int index) {
		WriteLexicalClassAttribute(log, model.GetDictionary(), generic.GetClass(index).GetNumber());
	});
	WriteObjectNodes(log, u"Lexemes", model.Lexemes, [&](int index) { WriteLexeme(log, generic.Lexemes[index]); });
}

void writeFormsWithQualities(CXmlLog& log, const CPreciseModel& model)
{
	// The one measure of a form here: it picks the forms, sorts them and names their links.
	const auto qualityOf = [&](const CSyntForm* form) { return model.GenericModel->GetSyntFormQuality(*form); };
	CArray<const CSyntForm*> forms;
	for (const CPreciseModel::CLevel& level : model.GenericModel->ParadigmLevels) {
		for (const CPreciseModel::CForm& form : model.ActiveForms(level)) {
			if (qualityOf(form.Form) != CQuality())
				forms.push_back(form.Form);
		}
	}
	// Without this the log would get an empty node for a model whose forms all have the default
	// quality.
	if (forms.empty())
		return;

	// Best first. The sort is stable, so forms of equal quality stay in the order of the levels
	// and of the forms within them.
	std::ranges::stable_sort(forms, std::greater(), qualityOf);
	log.OpenGenericNode(u"FormsWithNonZeroQualities");
	for (const CSyntForm* const form : forms)
		writeFormLink(log, *form, FixedPointToString(qualityOf(form)));
	log.CloseNode();
}

void writeOpenSlots(CXmlLog& log, const CPreciseModel& model)
{
	CArray<const CSurfaceSlotInstance*> instances;
	model.GetSlotInstancesOfKinds(AllSurfaceSlotTypes, instances);
	WriteGenericList(log, u"SurfaceSlots", instances, [&](const CSurfaceSlotInstance* instance) {
		WriteDictionaryObjectToXML(log, model.GetDictionary(), TDictionaryObjectType::SurfaceSlot,
		                           GetObjectId(instance, instance));
	});
}

// Models share their levels, so no single address will do.
const void* getParadigmLevelLogKey(const CPreciseModel& model, const CGenericParadigmLevel& level)
{
	// Mixes both addresses, so that one level gives different keys under two models. The same pair
	// gives the same key for as long as both objects stay in place, which is what joins a link to
	// its node. The result only identifies a level and must never be dereferenced.
	const std::uint64_t hash = (reinterpret_cast<std::uintptr_t>(&model) + 42422421129u) ^ 1315423911u;
	return reinterpret_cast<const void*>((reinterpret_cast<std::uintptr_t>(&level) + 32 * hash + (hash >> 2)) ^ hash);
}

std::u16string_view getParadigmLevelTitle(const CGenericParadigmLevel& level)
{
	// Takes the first of all the forms of the level, not of the active ones, so the title is the
	// same for each model that shares it. "EmptyLevel" thus means that the level itself has no
	// forms, not that the model has ruled them out.
	return level.Forms.empty() ? u"EmptyLevel"
	                           : CGrammarCategory::Get(level.Forms[0].Form, level.GetCategory()).GetName();
}

} // namespace

void WriteParadigmLevelLink(CXmlLog& log, const CPreciseModel& model, const CGenericParadigmLevel& level)
{
	log.AddNodeLink(u"ParadigmLevel", getParadigmLevelTitle(level), getParadigmLevelLogKey(model, level));
}

void WriteParadigmLevel(CXmlLog& log, const CPreciseModel& model, const CGenericParadigmLevel& level)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"ParadigmLevel", getParadigmLevelTitle(level), getParadigmLevelLogKey(model, level));
	// Only the forms still active in this model are listed, so one shared level may show different
	// forms under different models.
	for (const CPreciseModel::CForm& form : model.ActiveForms(level))
		writeFormLink(log, *form.Form);
	log.CloseNode();
}

void WritePreciseModel(CXmlLog& log, const CPreciseModel& model, std::optional<std::u16string_view> title,
                       TOriginalModel original)
{
	if (!log.IsEnabled())
		return;
	const CGenericModel& generic = *model.GenericModel;
	log.OpenNode(u"PreciseModel", title, &model);
	log.AddNodeLink(u"GenericModel", generic.GetDebugName(), &generic);
	writeModelWords(log, model);
	WriteNumberedObject(log, model.GetDictionary(), TDictionaryObjectType::SyntParadigm, generic.Paradigm->GetNumber());

	log.OpenGenericNode(u"ParadigmLevels");
	for (const CPreciseModel::CLevel& level : generic.ParadigmLevels)
		WriteParadigmLevel(log, model, level);
	log.CloseNode();
	writeFormsWithQualities(log, model);
	writeOpenSlots(log, model);
	WriteGrammarValueSet(log, model.GrammarValue, u"GrammarValue");

	// The inner call leaves out the last argument, so the default in the declaration decides
	// whether the original of the original is written too.
	if (original == TOriginalModel::Written && model.OriginalModel != nullptr)
		WritePreciseModel(log, *model.OriginalModel, u"OriginalModel");
	log.AddStringAttribute(u"SyntFormsQuality", FixedPointToString(model.CalculateSyntFormsQuality()));
	AddFlagAttribute(log, u"IsProform", model.IsProform());
	AddFlagAttribute(log, u"IsSubstitutedPronoun", model.IsSubstitutedPronoun());
	log.CloseNode();
}
