// Copies the tables of an Access database into a new SQLite file, where any query runs.
// Usage: oxelaccess101 DATABASE NEW_FILE
//
// A program of its own: a damaged database can make the library that reads it go round for ever,
// and then the designer can end it.
#include <glib.h>
#include <mdbtools.h>
#include <sqlite3.h>
#include <sys/resource.h>

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "designer/access/stored_date.h"

namespace {

constexpr std::size_t kMaxText = 1 << 20;

std::string quoted(const char* name) {
    std::string text = "\"";
    for (; *name; ++name) {
        if (*name == '"') text += '"';
        text += *name;
    }
    return text + '"';
}

// No table has an order here.
int compareBytes(void*, int, const void*, int, const void*) {
    return 0;
}

class Target {
  public:
    explicit Target(const char* path) {
        check(sqlite3_open(path, &database_));
        check(sqlite3_create_collation(database_, "access", SQLITE_UTF8, nullptr, compareBytes));
        // If the copy fails nobody wants the file.
        run("PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; BEGIN");
    }
    ~Target() { sqlite3_close(database_); }
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;

    void run(const std::string& text) {
        check(sqlite3_exec(database_, text.c_str(), nullptr, nullptr, nullptr));
    }
    void check(int result) const {
        if (result != SQLITE_OK && result != SQLITE_DONE && result != SQLITE_ROW)
            throw std::runtime_error(sqlite3_errmsg(database_));
    }
    sqlite3* database() const { return database_; }

  private:
    sqlite3* database_ = nullptr;
};

// The names say how SQLite keeps the values, and which are yes or no. Texts compare as in Access
// where the copy is read.
const char* typeName(int type) {
    switch (type) {
        case MDB_BOOL:
            return "BIT";
        case MDB_BYTE:
        case MDB_INT:
        case MDB_LONGINT:
            return "INTEGER";
        case MDB_MONEY:
        case MDB_NUMERIC:
            return "NUMERIC";
        case MDB_FLOAT:
        case MDB_DOUBLE:
            return "DOUBLE";
        case MDB_DATETIME:
            return "BLOB";
        default:
            return "TEXT COLLATE access";
    }
}

// 0.1 of single precision is 0.1, not 0.10000000149.
double doubleOf(float value) {
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value);
    *end.ptr = '\0';
    return std::strtod(text, nullptr);
}

void bindValue(sqlite3_stmt* row, int place, const MdbHandle& source, const MdbColumn& column,
               const std::string& text, bool isNull) {
    if (column.col_type == MDB_BOOL) {
        sqlite3_bind_int(row, place, text.starts_with('0') ? 0 : -1);
        return;
    }
    if (isNull) return;
    switch (column.col_type) {
        case MDB_DATETIME: {
            // The library's own text is wrong before 1900 and in far years.
            const designer::StoredDate date = designer::storedDate(designer::secondsOfDays(
                mdb_get_double(const_cast<unsigned char*>(source.pg_buf), column.cur_value_start)));
            sqlite3_bind_blob(row, place, date.data(), int{sizeof date}, SQLITE_TRANSIENT);
            break;
        }
        case MDB_FLOAT:
            sqlite3_bind_double(row, place, doubleOf(std::strtof(text.c_str(), nullptr)));
            break;
        case MDB_DOUBLE:
            sqlite3_bind_double(row, place, std::strtod(text.c_str(), nullptr));
            break;
        case MDB_BINARY: {
            std::string digits;
            for (int i = 0; i < column.cur_value_len; ++i) {
                constexpr char kDigits[] = "0123456789ABCDEF";
                const auto byte =
                    static_cast<unsigned char>(source.pg_buf[column.cur_value_start + i]);
                digits += {kDigits[byte >> 4], kDigits[byte & 15]};
            }
            sqlite3_bind_text(row, place, digits.c_str(), -1, SQLITE_TRANSIENT);
            break;
        }
        default:  // numbers turn into such by the type of the column
            sqlite3_bind_text(row, place, text.c_str(), -1, SQLITE_TRANSIENT);
    }
}

// The library does not know how results of calculated columns are stored.
void removeCalculated(MdbTableDef& table) {
    for (unsigned i = table.num_cols; i-- > 0;) {
        auto* const column = static_cast<MdbColumn*>(g_ptr_array_index(table.columns, i));
        if (!mdb_col_get_prop(column, "Expression")) continue;
        g_ptr_array_remove_index(table.columns, i);
        g_free(column);
        --table.num_cols;
    }
}

// The row that was fetched last, as it is stored.
void readFields(MdbTableDef& table, std::vector<MdbField>& fields) {
    constexpr int kPlace = 0x1FFF;  // the other bits say what became of the row
    int start = 0;
    std::size_t size = 0;
    mdb_find_row(table.entry->mdb, static_cast<int>(table.cur_row) - 1, &start, &size);
    mdb_crack_row(&table, start & kPlace, size, fields.data());
}

void copyTable(MdbCatalogEntry* entry, Target& target) {
    MdbTableDef* const table = mdb_read_table(entry);
    if (!table || !mdb_read_columns(table)) return;
    removeCalculated(*table);
    if (table->num_cols == 0) return;
    mdb_read_indices(table);  // goes on from where the columns ended
    const unsigned count = table->num_cols;
    std::string columns, values;
    std::vector<std::string> texts(count, std::string(kMaxText, '\0'));
    std::vector<int> lengths(count);
    const auto column = [&](unsigned i) {
        return static_cast<MdbColumn*>(g_ptr_array_index(table->columns, i));
    };
    for (unsigned i = 0; i < count; ++i) {
        const char* const comma = i > 0 ? ", " : "";
        columns += comma + quoted(column(i)->name) + ' ' + typeName(column(i)->col_type);
        values += std::string(comma) + '?';
        mdb_bind_column(table, static_cast<int>(i) + 1, texts[i].data(), &lengths[i]);
    }
    const std::string name = quoted(entry->object_name);
    target.run("CREATE TABLE " + name + " (" + columns + ")");
    sqlite3_stmt* row = nullptr;
    target.check(sqlite3_prepare_v2(target.database(),
                                    ("INSERT INTO " + name + " VALUES (" + values + ")").c_str(),
                                    -1, &row, nullptr));
    std::vector<MdbField> fields(count);
    mdb_rewind_table(table);
    while (mdb_fetch_row(table)) {
        bool areFieldsRead = false;
        for (unsigned i = 0; i < count; ++i) {
            bool isNull = lengths[i] == 0 && column(i)->cur_value_len == 0;
            // Empty texts look like Null there.
            if (isNull && (column(i)->col_type == MDB_TEXT || column(i)->col_type == MDB_MEMO)) {
                if (!std::exchange(areFieldsRead, true)) readFields(*table, fields);
                isNull = fields[i].is_null;
            }
            bindValue(row, static_cast<int>(i) + 1, *entry->mdb, *column(i), texts[i], isNull);
        }
        target.check(sqlite3_step(row));
        sqlite3_reset(row);
        sqlite3_clear_bindings(row);
    }
    sqlite3_finalize(row);
    for (unsigned i = 0; table->indices && i < table->indices->len; ++i) {
        const auto* const index = static_cast<MdbIndex*>(g_ptr_array_index(table->indices, i));
        const auto key = static_cast<unsigned>(index->key_col_num[0]) - 1;
        const bool isText = key < count && *typeName(column(key)->col_type) == 'T';
        if (index->num_keys == 0 || key >= count || isText) continue;  // see compareBytes
        const std::string place = name + " (" + quoted(column(key)->name) + ')';
        target.run("CREATE INDEX IF NOT EXISTS " + quoted(place.c_str()) + " ON " + place);
    }
    mdb_free_tabledef(table);
}

// Their parts lie in a table of the system, and their names among those of all objects.
void copySavedQueries(const MdbHandle& source, Target& target) {
    target.run("CREATE TABLE MSysObjects (Id INTEGER, Name TEXT)");
    sqlite3_stmt* row = nullptr;
    target.check(sqlite3_prepare_v2(target.database(), "INSERT INTO MSysObjects VALUES (?, ?)", -1,
                                    &row, nullptr));
    for (unsigned i = 0; i < source.num_catalog; ++i) {
        auto* const entry = static_cast<MdbCatalogEntry*>(g_ptr_array_index(source.catalog, i));
        if (entry->object_type == MDB_TABLE && entry->object_name == std::string("MSysQueries"))
            copyTable(entry, target);
        if (entry->object_type != MDB_QUERY) continue;
        sqlite3_bind_int64(row, 1, static_cast<sqlite3_int64>(entry->table_pg));
        sqlite3_bind_text(row, 2, entry->object_name, -1, SQLITE_TRANSIENT);
        target.check(sqlite3_step(row));
        sqlite3_reset(row);
    }
    sqlite3_finalize(row);
}

void copyDatabase(const char* from, const char* to) {
    // The oldest format says nothing of its characters.
    setenv("MDB_JET3_CHARSET", "CP932", 0);
    MdbHandle* const source = mdb_open(from, MDB_NOFLAGS);
    if (!source) throw std::runtime_error("not an Access database");
    // The library reads texts as UCS-2, which has no 𠮷.
    if (!IS_JET3(source)) {
        iconv_close(source->iconv_in);
        source->iconv_in = iconv_open("UTF-8", "UTF-16LE");
    }
    mdb_set_bind_size(source, kMaxText);
    if (!mdb_read_catalog(source, MDB_ANY)) throw std::runtime_error("no tables can be read");
    Target target(to);
    for (unsigned i = 0; i < source->num_catalog; ++i) {
        auto* const entry = static_cast<MdbCatalogEntry*>(g_ptr_array_index(source->catalog, i));
        if (mdb_is_user_table(entry)) copyTable(entry, target);
    }
    copySavedQueries(*source, target);
    // Indexes find records and never change their order. The numbers are what SQLite assumes.
    target.run(
        "ANALYZE sqlite_master; INSERT INTO sqlite_stat1 SELECT tbl_name, name,"
        " '1048576 10 unordered' FROM sqlite_master WHERE type = 'index'; COMMIT");
    mdb_close(source);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: %s DATABASE NEW_FILE\n", argv[0]);
        return 2;
    }
    // A damaged file may name sizes of any number. A good one of 2 GB, the largest, takes little.
#ifndef __SANITIZE_ADDRESS__  // which takes terabytes of addresses
    constexpr rlimit kMemory{1 << 30, 1 << 30};
    ::setrlimit(RLIMIT_AS, &kMemory);
#endif
    try {
        copyDatabase(argv[1], argv[2]);
        return 0;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
}
