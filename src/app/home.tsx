import { pathTo } from '#core/navigation.ts';

export default function Home() {
  return (
    <div className="status-screen">
      <main>
        <p>Home</p>
        <a href={pathTo('adminLogin')}>Admin login</a>
        <a href={pathTo('login')}>Player login</a>
      </main>
    </div>
  );
}
