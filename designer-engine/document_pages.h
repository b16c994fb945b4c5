// Turning the pages of a designer document. Pages count from 1. Results below 0 refuse and change
// nothing unless said otherwise. With the page go its values, its steps and what was drawn for it.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "designer-engine/form_document.h"

namespace ox {

// Makes a page current. 0: it was current or was loaded, 1: it was in memory; -1 no such page, -2
// no room could be made, -3 the page cannot be loaded.
std::int32_t changePage(FormDocument&, std::int32_t page);

// The number of the page that is current afterwards; -1 no such page or the only one, -2 its
// neighbour cannot be loaded.
std::int32_t deletePage(FormDocument&, std::int32_t page);

// An empty page with the settings of the page before it, which becomes current; 0, -1, -2 as
// blyPageInsert. Page 1 stays the first.
std::int32_t insertPage(FormDocument&, std::int32_t page);

// A copy behind the page, under the same key, becomes current; 0, -1, -2.
std::int32_t copyPage(FormDocument&, std::int32_t page);

// Exchanges two pages and makes the second position current; 0, -1, -2.
std::int32_t movePage(FormDocument&, std::int32_t from, std::int32_t to);

// Drops deleted records of the current page. -1 with a message when records in use stand outside
// the drawing order; nothing has changed then.
std::int32_t compactPage(FormDocument&);

// Drops deleted records before the page in a slot is stored, and lists its fonts.
void prepareToStore(FormDocument&, std::int32_t slot);

// The work file, made at its first use. It stays open: the pages in it outlive its name, which
// cleaners of temporary folders take away. Null: it cannot be made.
FormFileSource* openWorkFile(FormDocument&);

// Where a page of so many bytes goes in the work file, from the data start.
std::int64_t findWorkFileGap(const std::vector<SectionEntry>& directory, std::int64_t size);

// For work that stores pages or turns away and back, and edits nothing: afterwards the current page
// has its selection and its undo steps again.
void keepingPage(std::int32_t handle, const std::function<void()>& work);

}  // namespace ox
