/*
 * Keeps a record of the current period in one file and a mark of the last closing in another. The
 * setters go through NfGenericData_Change, which reads, alters and saves under one lock and then
 * copies three fields to Business. Stamping a document looks at that copy first and may leave the
 * file alone. The mark is a single byte, and both VAT questions look at whether it is there.
 */
#include "fiscal/files/GenericData.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "data/system/BusinessDay.h"
#include "data/system/Role.h"
#include "fiscal/Nf525.h"
#include "fiscal/files/FileSet.h"

namespace {

Lock Guard;

Path DataFile() { return Nf525_Path(NfFolder::Live, "NFGenericData.bin"); }
Path OutOfWorkFile() { return Nf525_Path(NfFolder::Live, "NfOutOfWork.txt"); }

// Asking for Held makes the caller take the lock first.
NfGenericData Read(const Held&) {
    NfGenericData data{};
    Record_Load(DataFile(), data);
    return data;
}

void Show(const NfGenericData& data) {
    Business.FirstDocument = data.FirstDate;
    Business.LastDocument = data.LastDate;
    Business.SettledMonth = data.SettledMonth;
}

void StampDocument(NfGenericData& data) {
    data.LastDate = Date_TodayYYMMDD();
    // Zero means no document since it was cleared; later ones move LastDate alone.
    if (data.FirstDate != 0) return;
    data.FirstDate = data.LastDate;
    data.FirstTime = static_cast<uint32_t>(Time_NowHHMM());
}

} // namespace

void NfGenericData_Load() { Show(NfGenericData_Get()); }

NfGenericData NfGenericData_Get() {
    const Held held(Guard);
    return Read(held);
}

bool NfGenericData_Change(const std::function<void(NfGenericData&)>& change) {
    const Held held(Guard);
    const NfGenericData old = Read(held);
    NfGenericData next = old;
    change(next);
    const bool differs = !std::ranges::equal(BytesOf(old), BytesOf(next));
    if (differs && !Record_Save(DataFile(), next)) return false;
    // A failed save has returned before this, so Business doesn't run ahead of the file.
    Show(next);
    return true;
}

bool NfGenericData_StampDocument() {
    const bool isStamped = Business.FirstDocument != 0 && Business.LastDocument == Date_TodayYYMMDD();
    return isStamped || NfGenericData_Change(StampDocument);
}

bool NfGenericData_ClearDate() {
    // LastDate stays; the zero lets the next stamp set the first date and time anew.
    return NfGenericData_Change([](NfGenericData& data) { data.FirstDate = 0; });
}

bool NfGenericData_SetMonth(uint8_t month) {
    return NfGenericData_Change([&](NfGenericData& data) { data.SettledMonth = month; });
}

bool NfGenericData_AddHotelCharges(int count, int32_t amount) {
    return NfGenericData_Change([&](NfGenericData& data) {
        StampDocument(data); // a restaurant may sell to nobody but the hotel's guests, and its day must end, too
        data.HotelCharges = static_cast<uint16_t>(data.HotelCharges + count);
        data.HotelAmount += amount;
    });
}

std::optional<ReportPeriod> NF525_ReadOutOfWork() {
    const auto bytes = File_Read(OutOfWorkFile());
    // An empty file or a byte above Year counts as no closing.
    if (!bytes || bytes->empty() || bytes->front() > static_cast<uint8_t>(ReportPeriod::Year)) return {};
    return static_cast<ReportPeriod>(bytes->front());
}

bool NF525_WriteOutOfWork(std::optional<ReportPeriod> closed) {
    // Having no file to delete is success, so the mark may be cleared twice.
    if (!closed) return !File_Exists(OutOfWorkFile()) || File_Delete(OutOfWorkFile());
    const auto kind = static_cast<uint8_t>(*closed);
    return File_Replace(OutOfWorkFile(), {&kind, 1});
}

bool NF525_MayChangeVat() { return !Till_IsClient() && NF525_ReadOutOfWork(); }
bool NF525_MayReplaceVat() { return Till_IsClient() || NF525_ReadOutOfWork() || !NF525_HasFiscalCsvFiles(); }
